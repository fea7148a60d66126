export {
  type AgendaEntry,
  buildAgendaEntries,
  type Conflicts,
  conflictText,
  findEventConflicts,
  isPending,
  isStalePosition,
  type NextMilestone,
} from './agenda'
export { downloadCalendar, isExportable } from './calendar-file'
export { isSaved, positionApi, positionEventApi, type SavedPosition } from './position-api'
export {
  type Attention,
  filterAndSortPositions,
  latestTasks,
  needsAttention,
  nextMilestones,
  type PositionFilter,
  type PositionSort,
} from './position-filters'
export {
  formatPositionDate,
  formatPositionTime,
  formatShortDay,
  localDateKey,
  localDateTimeValue,
  monthGridDays,
  readLocalDay,
  startOfMonth,
  timeOrZero,
} from './progress-dates'
export {
  findStage,
  openStages,
  POSITION_DATA_TYPE,
  positionEventKinds,
  positionSourceLabel,
  type ProgressStage,
  progressStages,
  statusesOf,
  suggestClosedStatus,
  taskStatusLabel,
} from './progress-stages'
