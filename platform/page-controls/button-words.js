/**
 * What is written on a button says what it is for: to the guard over a page as to whoever fills in its form.
 * All but `plainName` take a plain name.
 */

/** Traditional characters, as sites for all of China have them, and what they are here. */
const [TRADITIONAL, SIMPLE] = [
  '遞確認應徵發簡歷請報並無職崗單驗證圖們點擊動進達個',
  '递确认应征发简历请报并无职岗单验证图们点击动进达个',
]

/** @param {string | null | undefined} text */
export const plainName = (text) =>
  (text ?? '')
    .normalize('NFKC')
    .replace(/[\s\p{Cf}]/gu, '')
    .replace(/\p{Script=Han}/gu, (one) => SIMPLE[TRADITIONAL.indexOf(one)] ?? one)
    .toLowerCase()

const submitWords =
  /提交|递交|交卷|投递$|确[认定](投递|申请|报名|报考|应聘|发送)|(完成|结束)(投递|申请|报名)|发送(申请|简历|报名)|(送出|寄出|发出)(申请|简历)?|(并|和|&|and)(投递|发送|申请|报名|send|apply)|submit|sendapplication|send(my)?(resume|cv)|applynow|finishapplication|completeapplication/
/** Leads on within a form, keeps what is there, or shows more. */
const onwardWords =
  /下一|下页|上一|往下|继续|保存|存盘|暂存|草稿|添加|新增|增加|加入列表|返回|编辑|修改|取消|关闭|收起|展开|更多|查看|搜索|查询|筛选|上传|选择|预览|次へ|进む|戻る|追加|修正|next|continue|previous|back|save|add|edit|cancel|close|more|view|search|upload|choose|select|preview|다음|저장/
const advanceWords = /下一|下页|往下|继续|次へ|进む|next|continue|다음/
/** Says that something is over, or agrees to it. */
const endWords =
  /提交|递交|投递|投个|送达|申请|报名|报考|应聘|应征|简历|履历|送出|寄出|发出|发送|确认|确定|无误|好了|同意|完成|结束|応募|送信|登録|エントリー|submit|send|apply|finish|complete|confirm|agree|done|제출|지원/
/** Leads to a form, which is named after what it is for: 填写报名表. */
const formWords =
  /填写?(网上|在线|个人|求职|报名|报考|申请|应聘|应征|投递|登记)*(表|信息|资料|材料|简历|履历)/
/** Approves of what is there already, where others begin something. */
const approveWords =
  /确认|确定|无误|同意|完成|结束|提交|递交|confirm|agree|done|submit|finish|complete/

/** @param {string} name Sends something, whatever else it does. */
export const saysSend = (name) => submitWords.test(name)
/** @param {string} name */
export const saysEnd = (name) => endWords.test(name.replace(formWords, ''))
/** @param {string} name */
export const saysApproval = (name) => approveWords.test(name)
/** @param {string} name That somebody applies, and not yet that they approve of it: 立即投递. */
export const saysBeginning = (name) =>
  formWords.test(name) || (saysEnd(name) && !saysApproval(name))
/** @param {string} name Stays within the form, whatever else it says. */
export const saysOnward = (name) => onwardWords.test(name) || formWords.test(name)
/** @param {string} name */
export const leadsOnBy = (name) => saysOnward(name) && !saysEnd(name)
/** @param {string} name To what comes next in the form. */
export const advancesBy = (name) => leadsOnBy(name) && advanceWords.test(name)

/** @param {string} name Opens what is written for one more entry of a list: ＋ 添一段. */
export const saysAdding = (name) => /^\+\p{L}|添加|新增|增加|^add/u.test(name)

/** @param {string} name What is left of it without the words that end something. */
export const withoutEnd = (name) => name.replace(new RegExp(endWords, 'g'), '')
