import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import type { ReactElement } from 'react'
import { renderElementTree } from '@/web/resume-renderer/drawing/element-tree'
import { convertToEngineDocument } from '@/web/resume-renderer/layout/convert-document'
import { startLayoutEngine } from '@/web/resume-renderer/layout/engine'

const packages = fileURLToPath(new URL('../../../node_modules', import.meta.url))
const type = { '.wasm': 'application/wasm', '.ttf': 'font/ttf' } as Record<string, string>

/** Answers requests for the files that the build ships from the installed packages. */
export const fetchInstalled: typeof fetch = async (address) => {
  const path = (address instanceof Request ? address.url : `${address}`).replace(
    /^.*\/node_modules\//,
    '',
  )
  const ending = /\.\w+$/.exec(path)?.[0] ?? ''
  return new Response(await readFile(`${packages}/${path}`), {
    headers: { 'content-type': type[ending] ?? 'application/octet-stream' },
  })
}

const FACES = [
  { family: 'Noto Sans', weight: 400, file: 'noto-sans/400Regular/NotoSans_400Regular.ttf' },
  { family: 'Noto Sans', weight: 700, file: 'noto-sans/700Bold/NotoSans_700Bold.ttf' },
  {
    family: 'Noto Sans SC',
    weight: 400,
    file: 'noto-sans-sc/400Regular/NotoSansSC_400Regular.ttf',
  },
  { family: 'Noto Sans SC', weight: 700, file: 'noto-sans-sc/700Bold/NotoSansSC_700Bold.ttf' },
]

/** Draws one `Document` element as it stands, in one pass, with Noto Sans and Noto Sans SC. */
export async function drawPdf(element: ReactElement) {
  const fetchBefore = globalThis.fetch
  globalThis.fetch = fetchInstalled
  try {
    const engine = await startLayoutEngine()
    const { document, warnings } = convertToEngineDocument(renderElementTree(element))
    const fonts = await Promise.all(
      FACES.flatMap(({ family, weight, file }) =>
        [false, true].map(async (italic) => {
          const bytes = await readFile(`${packages}/@expo-google-fonts/${file}`)
          const src = `data:font/ttf;base64,${bytes.toString('base64')}`
          return { family, weight, italic, src }
        }),
      ),
    )
    const result = await engine.layOut(document, fonts)
    return { ...result, warnings: [...warnings, ...result.warnings] }
  } finally {
    globalThis.fetch = fetchBefore
  }
}
