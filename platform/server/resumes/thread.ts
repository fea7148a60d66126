import { parentPort, workerData } from 'node:worker_threads'
import { readResumeFile } from './read-resume-file'

/** The program of a thread that reads one file and ends. */
void readResumeFile(workerData as Uint8Array).then((outcome) =>
  parentPort?.postMessage(outcome, []),
)
