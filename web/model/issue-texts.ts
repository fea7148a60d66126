import type { z } from 'zod'

type Issue = z.core.$ZodRawIssue

const formats: Partial<Record<string, string>> = {
  email: '邮箱格式不正确',
  url: '链接格式不正确',
  date: '日期格式不正确',
  datetime: '时间格式不正确',
}

const limits: Partial<
  Record<string, { least: (count: string) => string; most: (count: string) => string }>
> = {
  string: { least: (count) => `至少填写 ${count} 个字`, most: (count) => `最多填写 ${count} 个字` },
  array: { least: (count) => `至少选择 ${count} 项`, most: (count) => `最多选择 ${count} 项` },
  set: { least: (count) => `至少选择 ${count} 项`, most: (count) => `最多选择 ${count} 项` },
}

const isMissing = (value: unknown) => value === undefined || value === null || value === ''

/**
 * What is wrong with a value, in words for the person who entered it. A record's own message comes
 * first; this one stands where it has none.
 */
export function issueText(issue: Issue): string {
  if (isMissing(issue.input)) return '请填写此项'
  switch (issue.code) {
    case 'too_small':
      return (
        limits[issue.origin]?.least(String(issue.minimum)) ?? `不能小于 ${String(issue.minimum)}`
      )
    case 'too_big':
      return (
        limits[issue.origin]?.most(String(issue.maximum)) ?? `不能大于 ${String(issue.maximum)}`
      )
    case 'invalid_format':
      return formats[issue.format] ?? '格式不正确'
    case 'invalid_value':
      return '请选择列出的选项'
    default:
      return '内容不正确'
  }
}
