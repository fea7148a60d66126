export { getReport, personalizeReport, refreshReport } from './report-api'
export { useReportStore } from './report-store'
