import { failureText } from '@/web/core/failure'

/** Under a form whose dialog stays open: trying again saves nothing twice. */
export const savingFailure = (failure: unknown): string =>
  `${failureText(failure, '保存失败')}。填写内容已保留，可以再试一次。`
