import { defineAsyncComponent } from 'vue'

export { default as MaterialAttachmentList } from './MaterialAttachmentList.vue'
export { default as MaterialUploadDialog } from './MaterialUploadDialog.vue'
export { default as ProfileContextSelect } from './ProfileContextSelect.vue'
export { default as ResumeChanges } from './ResumeChanges.vue'
export { default as ResumeDropZone } from './ResumeDropZone.vue'
export { default as ResumeParseStatus } from './ResumeParseStatus.vue'
export { materialApi } from './material-api'
export { resumeFindings } from './resume-findings'
export { resumeUpload, safeNextPath } from './resume-rules'
export { useMaterials } from './use-materials'
export { useResumeActivation } from './use-resume-activation'

// Whoever imports this feature as a whole, at a later moment, tears the entry's code apart.
export const ProfileAttachments = defineAsyncComponent(() => import('./ProfileAttachments.vue'))
