import { apiClient } from '@/web/core/api/api-client'
import type { MaterialUpload } from '@/web/model/material'
import { MaterialDetail } from '@/web/model/material-detail'

const UPLOAD_TIME = 300_000

/** Stores a file of the user's; a résumé is read by the server afterwards. */
export async function uploadMaterial({
  file,
  description,
  type,
  profileId,
}: Partial<MaterialUpload>) {
  if (!file) throw new Error('文件不能为空')
  const form = new FormData()
  form.set('file', file)
  if (description) form.set('description', description)
  if (type) form.set('type', type)
  if (profileId) form.set('profileId', String(profileId))
  return apiClient.post('/materials/file', form, { timeout: UPLOAD_TIME, result: MaterialDetail })
}
