import { apiOf } from '@/web/core/api/calls'
import { materialCalls } from '@/web/model/calls/materials'

export const materialApi = apiOf(materialCalls)
