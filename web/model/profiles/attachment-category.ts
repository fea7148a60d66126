import { z } from 'zod'

const CategoryName = z.string().trim().min(1).max(20)

/** The user's own name for a kind of file, such as transcript or portfolio. */
export const AttachmentCategory = z.object({ name: CategoryName })
export type AttachmentCategory = z.infer<typeof AttachmentCategory>

export const AttachmentCategoryRequest = z.object({ category: CategoryName })
export type AttachmentCategoryRequest = z.infer<typeof AttachmentCategoryRequest>
