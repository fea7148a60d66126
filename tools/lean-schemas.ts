import type { Plugin } from 'vite'

/**
 * Parts of the schema library that no page uses: descriptions for models, and English texts in place
 * of which ours stand (`web/model/issue-texts.ts`). They come along with every schema otherwise.
 */
const UNUSED =
  /[/\\]zod[/\\]v4[/\\](?:core[/\\](?:json-schema-processors|to-json-schema)|locales[/\\]en)\.js$/

const STRING_FORMATS = /[/\\]zod[/\\]v4[/\\]classic[/\\]schemas\.js$/

/**
 * `z.string().email()` and its like are the old way to say `z.email()`; the linter refuses them in
 * `web/model`. As methods of every text they bring all formats along, whichever are used.
 */
function withoutFormatMethods(code: string): string {
  const lean = code.replace(
    /(_ZodString\.init\(inst, def\);\n\}, )\{\n    email\([^]*?\n\}\);/,
    (_methods, start: string) => `${start}{});`,
  )
  if (lean === code) throw new Error('The schema library keeps its text formats elsewhere now')
  return lean
}

/** Keeps a module's names and leaves its work out. */
export const leanSchemas = (): Plugin => ({
  name: 'lean-schemas',
  apply: 'build',
  enforce: 'pre',
  transform(code, id) {
    if (STRING_FORMATS.test(id)) return { code: withoutFormatMethods(code), map: null }
    if (!UNUSED.test(id)) return undefined
    const names = Array.from(
      code.matchAll(/^export (?:const|function) (\w+)/gm),
      ([, name]) => name,
    )
    const renamed = Array.from(
      code.matchAll(/^export \{ (\w+) as (\w+) \}/gm),
      ([, , name]) => name,
    )
    const exported = [...names, ...renamed].map((name) => `nothing as ${name}`)
    // What the library calls while it loads expects a function or a record back.
    return {
      code: `const nothing = () => nothing\nexport { ${exported.join(', ')} }\nexport default nothing`,
      map: null,
    }
  },
})
