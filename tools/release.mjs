// Packages the client, signs it, and writes the feeds that installed clients take their updates from.
import { giveUp } from './environment.mjs'
import { load } from './packaging/load.mjs'

const [, , folder] = process.argv
if (!folder) giveUp('请给出存放更新的文件夹：npm run release -- /srv/updates')
const { releaseClient } = await load('release-client')
await releaseClient(folder)
console.log(`\n  更新已写入 ${folder}，可由任何静态网站服务器提供。`)
