/*
 * What its user is asked to do in the page: whoever goes on after that knows it by these words. A to-do has no
 * marks.
 */

export const TICK_FIRST = '勾选承诺再点击下一步'

/** What has been asked once already, and answered in vain. */
export const TO_CORRECT = '改正网页没有接受的内容'

export const GIVEN_UP = '关闭不投的任务'

export const NOT_TAKEN = '查看网站的答复'

export const NO_BUTTON = '没有找到提交申请的按钮。请在网页上核对并提交，再告诉我。'
/** What stands there is a list, and only its user knows which one they want. */
export const OPEN_JOB = '打开想投递的岗位'
