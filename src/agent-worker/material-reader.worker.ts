import { parentPort, workerData } from 'node:worker_threads'
import { type MaterialRequest, readMaterial } from './read-material'

/** The program of a thread that reads one file of the user's and ends. */
const failed = () => ({ text: '文件已损坏或无法读取，请用户重新提供', isError: true })

void readMaterial(workerData as MaterialRequest)
  .catch(failed)
  .then((outcome) => parentPort?.postMessage(outcome, []))
