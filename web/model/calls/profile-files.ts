import { z } from 'zod'
import { ResumeImportRequest } from '@/web/model/profiles/application-profile'
import {
  AttachmentCategory,
  AttachmentCategoryRequest,
} from '@/web/model/profiles/attachment-category'
import type { CallTable } from './call'

const CategoryNames = z.array(z.string())

/** What a profile does with the files that are linked to it. */
export const profileFileCalls = {
  /** Takes the chosen differences of a parsed résumé over; without a choice all of them. */
  importResume: {
    method: 'POST',
    path: '/profiles/:id/import-resume',
    body: ResumeImportRequest,
  },
  categories: {
    method: 'GET',
    path: '/profiles/:id/attachment-categories',
    result: CategoryNames,
  },
  addCategory: {
    method: 'POST',
    path: '/profiles/:id/attachment-categories',
    body: AttachmentCategory,
    result: CategoryNames,
  },
  setCategory: {
    method: 'PUT',
    path: '/profiles/:id/attachments/:materialId/category',
    body: AttachmentCategoryRequest,
  },
} satisfies CallTable
