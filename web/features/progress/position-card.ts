import type { SavedPosition } from '@/web/features/positions'
import type ProgressPositionCard from './ProgressPositionCard.vue'

export type CardOf = (
  position: SavedPosition,
) => InstanceType<typeof ProgressPositionCard>['$props']
