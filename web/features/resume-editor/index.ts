/** A light frame: the editor itself is loaded when it first opens. */
export { default as ResumeExportDialog } from './ResumeExportDialog.vue'
