import { basename } from 'node:path'
import { z } from 'zod'
import type { PageLink } from './page-link'

/** The file fields of a page with what a person reads beside them. */
const FIELDS = `[...document.querySelectorAll('input[type=file]')].map((input) => {
  let around = input
  while (around && !around.innerText?.trim()) around = around.parentElement
  const own = [...(input.labels ?? [])].map((label) => label.innerText)
  const texts = [...own, input.getAttribute('aria-label'), input.name, around?.innerText]
  return { label: texts.filter(Boolean).join(' ').slice(0, 200), disabled: input.disabled }
})`
const Fields = z.array(z.object({ label: z.string(), disabled: z.boolean() }))
const Handle = z.object({ result: z.object({ objectId: z.string() }) })

function pickField(fields: z.infer<typeof Fields>, wanted: string): number {
  const usable = fields.flatMap((field, at) => (field.disabled ? [] : [{ ...field, at }]))
  const named = wanted ? usable.filter(({ label }) => label.includes(wanted)) : usable
  const [only, ...others] = named
  if (only && others.length === 0) return only.at
  const known = usable.map(({ label }) => `「${label.replaceAll(/\s+/g, ' ')}」`).join('、')
  throw new Error(known ? `请指明上传项，页面上有：${known}` : '页面上没有可用的上传项')
}

/** Puts local files into a file field, as choosing them in the dialog would. Answers their names. */
export async function chooseFiles(link: PageLink, field: string, paths: string[]): Promise<string> {
  const at = pickField(await link.evaluate(Fields, FIELDS), field)
  const expression = `document.querySelectorAll('input[type=file]')[${at}]`
  const { result } = await link.call(Handle, 'Runtime.evaluate', { expression })
  await link.call(z.unknown(), 'DOM.setFileInputFiles', {
    files: paths,
    objectId: result.objectId,
  })
  return paths.map((path) => basename(path)).join('、')
}
