import { expect, it } from 'vitest'
import { spokenAnswers } from './spoken-answers'

/** "性别[男|女] 民族": the questions of a card, with what they offer. */
const cardOf = (fields: string) =>
  fields.split(' ').map((field) => {
    const [, id = '', offered] = /^(.+?)(?:\[(.+)\])?$/.exec(field) ?? []
    const options = offered?.split('|').map((label) => ({ label }))
    return { id, question: `「${id}」应该怎么填？`, ...(options && { options }) }
  })

const PERSON = '性别[男|女] 出生日期 民族 政治面貌[中共党员|中共预备党员|共青团员|群众]'
const CONTACT = '紧急联系人姓名 与本人关系 紧急联系人电话'
const WISHES = '期望薪资 期望工作城市 最早到岗时间'
/** Tells of a change, and changes no field. */
const ESSAY =
  '做过两年班长，后来性格变了，更愿意和人打交道，也带大家拿过两次优秀班集体，毕业后想继续做和人有关的工作，不怕从基础做起，愿意轮岗。'
const PARENTS = '父亲姓名 父亲工作单位 母亲姓名 母亲工作单位'
const WILLING = '是否服从调剂[是|否] 是否有亲属在本公司任职[是|否] 是否接受出差[是|否]'

it.each<[string, string, object, string?]>([
  [
    PERSON,
    '男 2003.11.2 回族 预备党员',
    { 性别: '男', 出生日期: '2003.11.2', 民族: '回族', 政治面貌: '中共预备党员' },
  ],
  [PERSON, '我是预备党员', { 政治面貌: '中共预备党员' }],
  [PERSON, '政治面貌党员，其他的等下说', { 政治面貌: '中共党员' }, '其他的等下说'],
  [
    CONTACT,
    '王芳，妈妈，138 1234 5678，谢谢',
    { 紧急联系人姓名: '王芳', 与本人关系: '妈妈', 紧急联系人电话: '13812345678' },
  ],
  [CONTACT, '我手机号换了', {}],
  [
    WISHES,
    '8000左右，杭州或者上海都行，六月底',
    { 期望薪资: '8000左右', 期望工作城市: '杭州或者上海都行', 最早到岗时间: '六月底' },
  ],
  [WISHES, '这个公司待遇怎么样？', {}],
  [
    PARENTS,
    '爸爸叫李强，务农，妈妈叫王芳，退休',
    { 父亲姓名: '李强', 父亲工作单位: '务农', 母亲姓名: '王芳', 母亲工作单位: '退休' },
  ],
  // Which of the two fields is meant nobody knows.
  [PARENTS, '妈妈退休了', {}],
  [
    WILLING,
    '服从，没有，可以出差',
    { 是否服从调剂: '是', 是否有亲属在本公司任职: '否', 是否接受出差: '是' },
  ],
  ['籍贯 户口所在地 住址', '籍贯和户口都是江苏南通', { 籍贯: '江苏南通', 户口所在地: '江苏南通' }],
  [
    '籍贯 住址',
    '住址：外环东路132号，至善园5号，305室',
    { 住址: '外环东路132号，至善园5号，305室' },
  ],
  ['自我评价 兴趣', '自我要求高', { 自我评价: '自我要求高' }],
  ['现居城市', '期望薪资写8000，现在住在厦门', {}],
  ['政治面貌[中共党员|中共预备党员|群众]', '刚转正，现在是党员', { 政治面貌: '中共党员' }],
  ['到岗时间[一个月内|三个月内]', '没那么快，大概一个月', { 到岗时间: '一个月内' }],
  ['接受倒班[是|否]', '最好别倒班', { 接受倒班: '否' }],
  ['接受倒班[是|否] 愿意出差[愿意|不愿意]', '都可以', { 接受倒班: '是', 愿意出差: '愿意' }],
  ['血型[A型|B型|O型]', '好像是o', { 血型: 'O型' }],
  ['接受出差[是|否]', '出差没问题', { 接受出差: '是' }],
  ['接受出差[是|否]', '出差看情况', { 接受出差: '看情况' }],
  ['英语等级[CET-4|CET-6]', '六级', { 英语等级: 'CET-6' }],
  ['优点', '这题怎么答比较好', {}],
  [
    '看待加班',
    '谁喜欢加班啊，不过忙的时候可以理解',
    { 看待加班: '谁喜欢加班啊，不过忙的时候可以理解' },
  ],
  ['期望城市 期望月薪', '城市：武汉\n薪资：12k', { 期望城市: '武汉', 期望月薪: '薪资：12k' }],
  ['C++水平 备注', 'C++水平：熟练，备注：无', { 'C++水平': '熟练', 备注: '无' }],
  ['自我评价', ESSAY, { 自我评价: ESSAY }],
  ['健康状况[健康|良好]', '挺好的', { 健康状况: '良好' }],
  ['微信', '先空着吧', { 微信: '' }],
  ['微信 邮政编码', '跳过', { 微信: '', 邮政编码: '' }],
  ['微信 邮政编码', '微信lin99，邮编不记得了', { 微信: 'lin99' }, '邮编不记得了'],
  ['微信', 'lin99，对了我手机号换了', { 微信: 'lin99' }, '对了我手机号换了'],
  ['导师姓名', '我在网页上改了邮箱，请继续', {}],
  ['特长', '手机号错了，应该是13912345687', {}],
  ['专业排名[前10%|其他]', '12/87', { 专业排名: '12/87' }],
  ['紧急联系人电话', '138 0510 1234', { 紧急联系人电话: '138 0510 1234' }],
  ['身高 体重', '身高163体重51', { 身高: '163', 体重: '51' }],
  ['特长 爱好', '特长：写作。爱好跑步', { 特长: '写作', 爱好: '跑步' }],
  ['爱好 补充信息', '爱好打篮球，别的没有了', { 爱好: '打篮球', 补充信息: '没有了' }],
  [
    '是否服从调剂[是|否] 是否有亲属任职[是|否]',
    '第一个是，第二个没有',
    { 是否服从调剂: '是', 是否有亲属任职: '否' },
  ],
  [
    CONTACT,
    '妈妈 王芳 13812345678',
    { 紧急联系人姓名: '王芳', 与本人关系: '妈妈', 紧急联系人电话: '13812345678' },
  ],
  ['期望城市[北京|上海]', '除了北京都可以', { 期望城市: '除了北京都可以' }],
])('to %s, 「%s」 says %j', (fields, said, expected, rest = '') => {
  const found = spokenAnswers(cardOf(fields), said)
  const told = (found?.answers ?? []).map((one) => [one.id, one.custom ?? one.selected.join()])
  expect(Object.fromEntries(told)).toEqual(expected)
  expect(found?.rest ?? '').toBe(rest)
})

it.each([
  ['basic_info.wechat', 'lin99', '对了邮编填224000'],
  // A text may speak of anything.
  ['self_evaluation.content', 'lin99，对了邮编填224000', ''],
])('what is kept as %s is %s', (keepAs, answer, rest) => {
  const question = { ...cardOf('微信')[0]!, keepAs }
  expect(spokenAnswers([question], 'lin99，对了邮编填224000')).toEqual({
    answers: [{ id: '微信', selected: [], custom: answer }],
    rest,
  })
})

it.each([
  ['同意', '同意'],
  ['怎样才能', undefined],
  ['可以先看看别的公司行', undefined],
])('agrees to a statement by 「%s」: %s', (said, chosen) => {
  const question = '「隐私声明」是否同意？'
  const options = [{ label: '同意' }, { label: '不同意' }]
  const found = spokenAnswers([{ id: 'a', question, options }], said)
  expect(found?.answers[0]?.selected[0]).toBe(chosen)
})
