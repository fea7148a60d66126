/** What a person would take for the end of an application, or for a test of being one. */
export default function pageSending({ parentOf, textOf }) {
  const BUTTONS = 'button, [role=button], input'
  const CHOICES =
    'input[type=checkbox], input[type=radio], [role=checkbox], [role=radio], [role=switch], [role=option]'
  const LONGEST_NAME = 24
  const MOST_LEVELS = 6

  const submitWords =
    /提交|递交|交卷|确认(投递|申请|报名|发送)|(完成|结束)(投递|申请|报名)|发送(申请|简历|报名)|(送出|寄出|发出)(申请|简历)?|(并|和|&|and)(投递|发送|申请|报名|send|apply)|submit|sendapplication|send(my)?(resume|cv)|applynow|finishapplication|completeapplication/
  /** Alone on a button these send, too; within a sentence they say nothing. */
  const submitNames =
    /^(send|sendit|sendnow|apply|finish&send|发送|投递|立即发送|申请投递|一键投递|(确认|确定)并?(投递|申请|发送))[!！>→✓]*$/
  /** On the page of an opening these lead to the form, under a filled form they send it. */
  const applyNames = new RegExp(
    `^(${[
      '立即|马上|现在|我要|继续|开始|直接|点击|一键|去|同意|完成|确认|确定|无误|好了|并|且|[,、。&]',
      'confirm|review|finish|ok|yes|and|now',
    ].join('|')})*(${[
      '投递|申请|应聘|应征|报名|投(出|个|份|一份)?(简历|履历)|(发|送|寄)(出|送)?(个|份|我的)?(简历|履历)',
      'apply|send',
    ].join('|')})(${[
      '给|到|至|该|此|这个|这份|本|贵|我的|简历|履历|职位|岗位|公司|企业|单位|招聘方|hr',
      'for|to|with|this|the|my|job|position|role|opening|application|resume|cv|now|here|today',
    ].join('|')})*[!>→]*$`,
  )
  const onwardWords =
    /下一步|下一页|下页|继续|保存|暂存|草稿|添加|新增|增加|上一步|返回|搜索|查询|筛选|next|continue|save|add|back|search/

  /** Under a form these end it; over it, they only close a choice or a part. */
  const ends = /^(全部|填写)?(完成|结束)(填写)?$|^(finish|done|complete)$/
  const isOver = (element) =>
    [...upFrom(element)].some(
      (one) => one.matches(QUESTIONS) || /fixed|absolute/.test(getComputedStyle(one).position),
    )

  /** What says yes to the question that a site draws before it sends. */
  const yes = /^(确定|确认|是的?|好的?|继续|ok|yes|confirm|sure|continue)[!！]?$/
  const QUESTIONS =
    'dialog, [role=dialog], [role=alertdialog], [class*=modal], [class*=dialog], [class*=popover], [class*=popconfirm], [class*=message-box], [class*=messagebox]'
  const questionWords =
    /提交|投递|发送|送[出达至]|递交|(申请|简历|报名)(即将|将会?|后|成功)|submit|send|apply/
  const LONGEST_QUESTION = 200

  const captchaNames =
    /captcha|geetest|(?<![a-z])(gt|nc)[_-]?(slider|box|wrapper|container|scale)|tcaptcha|yidun|turnstile|arkose|(slide|slider|drag|puzzle)[_-]?(verify|valid|unlock|code)|verify[_-]?(slide|slider|bar|img|box|wrap|puzzle|move)|human[_-]?(check|verify)|not[_-]?a?[_-]?robot/i
  /** A slider for a sum asks to be moved, too, but neither to the end nor for a test. */
  const captchaWords =
    /(不是|非)(机器人|人机)|我是(人类|真人)|人机(验证|校验|识别)|安全验证|(按住|长按|拖动|拖拽|滑动|移动|向右).{0,10}(拼图|缺口|图块|验证|解锁|最右|右侧|右边)|(依次|按顺序|请)点击.{0,14}(文字|图中|图片|图标|汉字|字符)|(选择|选出|找出|点选)(所有|全部|每个).{0,14}(图|方格|格子)|(图片|图像).{0,6}(角度|转正|摆正|方向)|点击(按钮)?(完成|进行|开始)?验证|not.?a.?robot|verify.{0,6}human|slide.?to.?(verify|unlock|complete|theright)/i

  /** Traditional characters, as sites for all of China have them, and what they are here. */
  const [TRADITIONAL, SIMPLE] = [
    '遞確認應徵發簡歷請報並無職崗單驗證圖們點擊動',
    '递确认应征发简历请报并无职岗单验证图们点击动',
  ]

  const plain = (text) =>
    (text ?? '')
      .normalize('NFKC')
      .replace(/[\s\p{Cf}]/gu, '')
      .replace(/\p{Script=Han}/gu, (one) => SIMPLE[TRADITIONAL.indexOf(one)] ?? one)
      .toLowerCase()

  /** Sites put blanks between the two characters of a button, and pages may hide others there. */
  const reads = (texts) => submitWords.test(plain(texts.filter(Boolean).join(' ')))

  function* upFrom(element) {
    for (let at = element; at; at = parentOf(at)) yield at
  }

  /** Names that are no text of the element: of its icon, of its tooltip, of another element. */
  function* hiddenNames(element) {
    for (const id of (element.getAttribute('aria-labelledby') ?? '').split(/\s+/)) {
      yield id && element.getRootNode().getElementById?.(id)?.textContent
    }
    for (const one of [
      element,
      ...element.querySelectorAll('[alt], [title], [aria-label], title'),
    ]) {
      yield* ['alt', 'title', 'aria-label'].map((name) => one.getAttribute(name))
      if (one.localName === 'title') yield one.textContent
    }
    for (const part of ['::before', '::after']) yield getComputedStyle(element, part).content
    // A button of nothing but a picture is called what its file is.
    for (const one of element.querySelectorAll('img')) yield fileOf(one.src)
    if (element.localName === 'img') yield fileOf(element.src)
  }

  const fileOf = (address) => (address.startsWith('data:') ? '' : (address.split('/').at(-1) ?? ''))

  function isSubmitButton(element) {
    const { localName, type } = element
    // Such a form only closes its window.
    if ((element.formMethod || element.form?.method) === 'dialog') return false
    if (localName === 'button') return type === 'submit' && Boolean(element.form)
    if (localName === 'input') return type === 'submit' || type === 'image'
    return localName === 'label' && Boolean(element.control) && isSubmitButton(element.control)
  }

  function saysSubmit(element) {
    if (reads([element.innerText, element.getAttribute('aria-label'), element.value])) return true
    return !element.matches(CHOICES) && reads([...hiddenNames(element)])
  }

  const isFilled = ({ localName, type, value }) =>
    localName !== 'select' &&
    !['checkbox', 'radio', 'hidden', 'submit'].includes(type) &&
    value !== ''

  /** Whether the page is a form that somebody has begun to fill in. */
  const isUnderWay = (element) =>
    [...element.ownerDocument.querySelectorAll('input, textarea')].filter(isFilled).length >= 2

  /** What stands in a field is no name of it, unless nobody can type there. */
  const isTyped = (element) =>
    element.localName === 'input' &&
    !element.readOnly &&
    !['button', 'submit', 'image', 'reset'].includes(element.type)

  /** The names of whatever is drawn as a button, of the innermost that has one. */
  function nameAt(element) {
    const near = [...upFrom(element)].slice(0, MOST_LEVELS)
    // What somebody agrees to may speak of sending.
    if (near.some((one) => one.matches(`${CHOICES}, label, select, textarea`))) return ''
    for (const one of near) {
      if (isTyped(one)) return ''
      const own = one.localName === 'input' ? one.value : textOf(one)
      const name = plain(own || [...hiddenNames(one)].filter(Boolean).join(' '))
      if (name.length > LONGEST_NAME) return ''
      if (/[\p{L}\p{N}]/u.test(name)) return name
    }
    return ''
  }

  /** Whether it answers a short question about sending, and not a list or a form in a window. */
  function saysYes(element) {
    const question = [...upFrom(element)].find((one) => one.matches(QUESTIONS))
    if (!question || question.querySelector('input, select, textarea')) return false
    const text = plain(textOf(question))
    return text.length < LONGEST_QUESTION && questionWords.test(text)
  }

  function namesEnd(element) {
    const name = nameAt(element)
    if (submitWords.test(name) || submitNames.test(name)) return true
    if (yes.test(name) && saysYes(element)) return true
    return (applyNames.test(name) || (ends.test(name) && !isOver(element))) && isUnderWay(element)
  }

  function submits(element) {
    const ancestors = [...upFrom(element)]
    const button = ancestors.find((one) => one.matches(BUTTONS))
    return ancestors.some(isSubmitButton) || (Boolean(button) && saysSubmit(button))
  }

  const holdsFields = (element) => element.querySelectorAll('input, select, textarea').length > 2

  function isCaptcha(element) {
    const { hostname, pathname } = element.ownerDocument.location
    if (captchaNames.test(`${hostname}${pathname}`)) return true
    let level = 0
    for (const one of upFrom(element)) {
      if (++level > MOST_LEVELS || one.localName === 'body' || holdsFields(one)) return false
      const names = [one.id, one.getAttribute('class'), one.getAttribute('src'), one.title]
      if (names.some((name) => name && captchaNames.test(name))) return true
      // What to do with a picture often stands above it.
      const texts = [one, one.previousElementSibling].map((near) => plain(near && textOf(near)))
      if (texts.some((text) => text.length < 60 && captchaWords.test(text))) return true
    }
    return false
  }

  return {
    CHOICES,
    isTyped,
    reads,
    upFrom,
    saysSubmit,
    submits,
    namesEnd,
    nameAt,
    isCaptcha,
    /** A form's button that leads on within the form; its page may do so without sending anything. */
    leadsOn: (button) => onwardWords.test(nameAt(button)) && !namesEnd(button),
  }
}
