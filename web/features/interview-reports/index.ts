export { confirmReportRemoval } from './confirm-removal'
export { getReport, personalizeReport, refreshReport } from './report-api'
export { useReportStore } from './report-store'
