import { MaterialUpload } from '@/web/model/profiles/material'
import { MaterialDetail } from '@/web/model/profiles/material-detail'
import type { CallTable } from './call'

/** A résumé is read by the server afterwards. */
export const uploadCalls = {
  upload: {
    method: 'POST',
    path: '/materials/file',
    once: true,
    form: MaterialUpload,
    result: MaterialDetail,
    patience: 300_000,
  },
} satisfies CallTable
