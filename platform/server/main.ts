import { readSettings, runServer } from './run-server'

const { port, data } = readSettings(process.env)

function reasonOf(error: unknown) {
  const { code, syscall } = error instanceof Error ? (error as NodeJS.ErrnoException) : {}
  if (code === 'EADDRINUSE') {
    return `端口 ${port} 已被占用，请关闭占用它的程序，或用 LANZHOU_PORT=其他端口 重新启动。`
  }
  if (code === 'EACCES' && syscall === 'listen') {
    return `没有权限使用端口 ${port}，请用 LANZHOU_PORT 换一个大于 1024 的端口。`
  }
  if (data && ['EACCES', 'EPERM', 'EROFS', 'EEXIST', 'ENOTDIR'].includes(String(code))) {
    return `无法在 ${data} 中保存数据，请检查它的权限，或用 LANZHOU_DATA 换一个目录。`
  }
  if (data && String(code).startsWith('SQLITE_')) {
    return `无法读取 ${data} 中的数据。请备份这个目录，再用 npm start -- --fresh 重新开始（会清空数据）。`
  }
  return `本地服务无法启动：${error instanceof Error ? error.message : String(error)}`
}

async function run() {
  const server = await runServer(process.env, (line) => console.log(line))
  const stop = () => void server.close().then(() => process.exit(0))
  process.once('SIGINT', stop)
  process.once('SIGTERM', stop)
}

run().catch((error: unknown) => {
  console.error(reasonOf(error))
  process.exit(1)
})
