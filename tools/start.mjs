import { installPackages, requireNode, root } from './environment.mjs'

requireNode()
installPackages()

const { build } = await import('./build.mjs')
const { report } = await import('./report.mjs')
if (!report(await build())) process.exit(1)

process.env.LANZHOU_WEB ??= `${root}dist/web`
await import(new URL('../dist/programs/server/main.js', import.meta.url).href)
