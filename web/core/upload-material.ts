import { apiOf } from '@/web/core/api/calls'
import { materialCalls } from '@/web/model/calls/materials'
import type { MaterialUpload } from '@/web/model/material'

/** Stores a file of the user's; a résumé is read by the server afterwards. */
export async function uploadMaterial(upload: Partial<MaterialUpload>) {
  if (!upload.file) throw new Error('文件不能为空')
  return apiOf(materialCalls).upload({ form: upload })
}
