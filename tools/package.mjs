// Makes a package that the desktop client is installed from, and a folder that runs from anywhere.
import { load } from './packaging/load.mjs'

const { packageClient } = await load('package-client')
const { installer } = await packageClient()
console.log(`\n  安装包：${installer}`)
console.log('  免安装：dist/package/lanzhou，运行其中的 lanzhou')
