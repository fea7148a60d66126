import { ApiError } from '@/web/core/api/api-error'
import { isUnclear } from '@/web/core/api/api-failure'
import { failureText, tellInPlace } from '@/web/core/failure'

const LOST = '没有收到答复，可能已经保存。填写内容已保留，重试前请先核对。'

/** Under a form whose dialog stays open. */
export const savingFailure = (failure: unknown): string =>
  failure instanceof ApiError && isUnclear(failure, 'POST')
    ? tellInPlace(failure, LOST)
    : `${failureText(failure, '保存失败')}。填写内容已保留，可以再试一次。`
