// Runs the sample recruiting site for people who try the client: node e2e/recruiting-site/main.mjs
import { startRecruitingSite } from './site.mjs'

const { PORT: port = '0', SKIN: skin } = process.env
const site = await startRecruitingSite({ port: Number(port), ...(skin && { skin }) })
console.log(`示例招聘网站：${site.address}/jobs/1`)
