import type { MaterialUpload } from '@/web/model/profiles/material'
import { apiOf } from './api/calls'

/** Stores a file of the user's; a résumé is read by the server afterwards. */
export async function uploadMaterial(upload: Partial<MaterialUpload>) {
  if (!upload.file) throw new Error('文件不能为空')
  // What a parsed résumé holds is much, and a conversation seldom needs it.
  const { uploadCalls } = await import('@/web/model/calls/uploads')
  return apiOf(uploadCalls).upload({ form: upload })
}
