export const reportPages = {
  interviewReports: () => import('./ReportListPage.vue'),
}
