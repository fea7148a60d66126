// Checks the types of rooms with Vue components. vue-tsc writes each component as TypeScript, the
// fast compiler reads that: vue-tsc by itself takes three times as long.
import { createRequire } from 'node:module'
import { join, relative } from 'node:path'
import ts from 'typescript'
import { API, flattenDiagnosticMessage } from 'typescript-7/async'
import { createFileSystemLayer } from 'typescript-7/fs'
import { root } from './environment.mjs'

/** @type {typeof import('@vue/language-core')} */
const vue = createRequire(createRequire(import.meta.url).resolve('vue-tsc'))('@vue/language-core')

/**
 * @typedef {import('typescript-7/async').Diagnostic} Diagnostic
 * @typedef {{ file: string, text: string, code: import('@vue/language-core').VirtualCode }} Component
 */

/** The components of one room use the other's. */
const rooms = ['web', 'src/pages'].map((room) => ({ room, ...readRoom(join(root, room)) }))
const asked = rooms.filter(({ room }) => process.argv.includes(room))
const components = new Map(
  rooms.flatMap(({ files, options, vueOptions }) => {
    const plugin = vue.createVueLanguagePlugin(ts, options, vueOptions)
    return files.filter(isComponent).map((file) => write(plugin, file))
  }),
)

const compiler = new API({ cwd: root })
const { operation } = await compiler.createSnapshot({
  fileSystem: createFileSystemLayer([...components].map(([name, { code }]) => [name, code.text])),
  createPrograms: await Promise.all(
    asked.map(async ({ config, files }) => ({
      rootFiles: files.map((file) => (isComponent(file) ? `${file}.ts` : file)),
      compilerOptions: (await compiler.parseConfigFile(config)).options,
    })),
  ),
})
const faults = new Set()
for (const program of operation.createdPrograms) {
  for (const found of [
    await program.getProgramDiagnostics(),
    await program.getSyntacticDiagnostics(),
    await program.getGlobalDiagnostics(),
    await program.getSemanticDiagnostics(),
  ]) {
    for (const fault of found.map(tell)) if (fault) faults.add(fault)
  }
}
await compiler.close()
for (const fault of faults) console.log(fault)
process.exit(faults.size > 0 ? 1 : 0)

/** @param {string} folder */
function readRoom(folder) {
  const config = join(folder, 'tsconfig.json')
  const { vueOptions } = vue.createParsedCommandLine(ts, ts.sys, config)
  const { fileNames, options } = ts.parseJsonSourceFileConfigFileContent(
    ts.readJsonConfigFile(config, (path) => ts.sys.readFile(path)),
    ts.sys,
    folder,
    {},
    config,
    undefined,
    [{ extension: 'vue', isMixedContent: true, scriptKind: ts.ScriptKind.Deferred }],
  )
  return { config, files: fileNames, options, vueOptions }
}

/** @param {string} file */
function isComponent(file) {
  return file.endsWith('.vue')
}

/**
 * @param {import('@vue/language-core').LanguagePlugin<import('@vue/language-core').VueVirtualCode>} plugin
 * @param {string} file
 * @returns {[string, Component]}
 */
function write(plugin, file) {
  const text = ts.sys.readFile(file) ?? ''
  const snapshot = ts.ScriptSnapshot.fromString(text)
  const whole = plugin.createVirtualCode?.(file, 'vue', snapshot, {
    getAssociatedScript: () => undefined,
  })
  /** @type {import('@volar/typescript').TypeScriptServiceScript | undefined} */
  const script = whole && plugin.typescript?.getServiceScript(whole)
  if (script?.extension !== '.ts') throw new Error(`${file}: not written in TypeScript`)
  return [`${file}.ts`, { file, text, code: script.code }]
}

/**
 * A fault where the user finds it; none for what only the written code has.
 * @param {Diagnostic} fault
 */
function tell(fault) {
  const { fileName = '', pos, end, startPosition, code } = fault
  const said = `error TS${code}: ${flattenDiagnosticMessage(fault, '\n')}`
  const component = components.get(fileName)
  if (!component) {
    const { line = 0, character = 0 } = startPosition ?? {}
    return `${relative(root, fileName)}(${line + 1},${character + 1}): ${said}`
  }
  const isMeant = (/** @type {import('@vue/language-core').CodeInformation} */ data) =>
    vue.shouldReportDiagnostics(data, 'ts', String(code))
  const map = new vue.SourceMap(component.code.mappings ?? [])
  for (const [start] of map.toSourceRange(pos, end, true, isMeant)) {
    const lines = component.text.slice(0, start).split('\n')
    const column = (lines.at(-1) ?? '').length + 1
    return `${relative(root, component.file)}(${lines.length},${column}): ${said}`
  }
  return undefined
}
