export const reportDetailPages = {
  interviewReport: () => import('./ReportDetailPage.vue'),
}
