import { z } from 'zod'
import { TextOrList, TextOrNumber, YesNo } from './field-types'

// Forms read a field's description, so it belongs on the outermost schema.

export const required = (description: string) => z.string().describe(description)
export const requiredTexts = (description: string) => TextOrList.describe(description)

export const text = (description: string) => z.string().optional().describe(description)
export const texts = (description: string) => TextOrList.optional().describe(description)
export const textOrNumber = (description: string) => TextOrNumber.optional().describe(description)
export const yesNo = (description: string) => YesNo.optional().describe(description)
export const nullableText = (description: string) => z.string().nullish().describe(description)
export const textList = (description: string) =>
  z.array(z.string()).default([]).describe(description)
