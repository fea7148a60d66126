import { defineAsyncComponent } from 'vue'

export { getTaskReplay, getTaskReplayChunks } from './replay-api'
export { useRecording } from './use-recording'

/** Plays a task's recording; `useRecording` loads it. */
export const TaskReplayViewer = defineAsyncComponent(() => import('./TaskReplayViewer.vue'))
