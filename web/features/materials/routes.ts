export const materialPages = {
  resumes: () => import('./ProfileResumesPage.vue'),
  attachments: () => import('./ProfileAttachmentsPage.vue'),
}
