import { join } from 'node:path'
import { giveUp, installPackages, requireNode, root } from '../environment.mjs'

/**
 * The parts of this room share records with the client, so they are read as the client is.
 * @param {'package-client' | 'release-client'} name
 * @returns {Promise<any>}
 */
export async function load(name) {
  requireNode()
  if (process.platform !== 'linux') giveUp('安装包目前只能在 Linux 上制作。')
  installPackages()
  const { runnerImport } = await import('vite')
  const { module } = await runnerImport(join(root, 'tools', 'packaging', `${name}.ts`), {
    configFile: false,
    root,
    logLevel: 'error',
    resolve: { alias: { '@': root.replace(/\/$/, '') } },
  })
  return module
}
