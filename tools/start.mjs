import { installPackages, requireNode, root } from './environment.mjs'

requireNode()
installPackages()

const { build } = await import('./build.mjs')
const { report } = await import('./report.mjs')
if (!report(await build())) process.exit(1)

const { prepareLocalData } = await import('./local-data.mjs')
if (!process.env.LANZHOU_API) await prepareLocalData()
process.env.LANZHOU_WEB ??= `${root}dist/web`
await import(new URL('../dist/programs/server/main.js', import.meta.url).href)
