/** What a title could be, by the words it ends with. None of it decides alone. */

const SCHOOL = /(大学|学院|学校|中学|universit|college|institute|school|academy)/i
export const isSchool = (text: string) => SCHOOL.test(text)

const ORGANISATION =
  /(公司|集团|科技|网络|软件|传媒|文化|有限|股份|银行|证券|基金|信托|保险|超市|工厂|商场|商行|农场|基地|协会|学会|学生会|研究生会|团委|俱乐部|委员会|理事会|联合会|联盟|社团|电视台|电台|出版社|乐团|剧团|艺术团|合唱团|救援队|(?:大|中|小|第\S{1,3})学|幼儿园|(?<!电影)院|[所局厅社团处站店厂馆坊校]|(?:商|车|琴|洋)行|中心|工作室|实验室|工坊|分会|酒店|餐厅|宾馆|咖啡|书吧|分部|支队|[晚日]报|杂志|政府|街道|社区|村委会|居委会|景区|机构|\d?班|inc\.?|ltd\.?|corp\.?|co\.|group|llc|university|college|institute|studio|capital|bank|labs?|software|society|club|association|technologies|consulting|partners|foundation|hospital)[）)]?$/i
export const isOrganisation = (text: string) =>
  ORGANISATION.test(text) || /(有限|股份)公司|(university|institute) of/i.test(text)

const POST =
  /(实习|兼职|志愿者|参与[人者]?|完成人|负责人|主持人|发起人|创[始办]人|合伙人|组织者|开发者|合作者|第.作者|记者|作者|[经助]理|助教|运营|设计|策划|文案|编辑|开发|测试|调试|研发|销售|会计|审计|出纳|主席|干事|书记|秘书|代表|顾问|导演|主持|教[授练]|总监|主[管任唱播]|骨干|主力|领[队班]|班长|支书|[会社队组部站团校院处科店室舍楼秘]长|学委|美工|乐手|学徒|文秘|导游|编[导剧]|干部|导购|收银|客服|家教|地推|主厨|(?:个人|独立|团队|课程|小组)(?:项目|完成|作品|作业)|护士|医生|(?:兽|牙|中|校|法|军)医|[师员]|(?:实习|管培|见习|规培|暑期|培训)生|暑期工|[技电钳焊车铣木小]工|岗|intern|engineer|agent|analyst|manager|assistant|designer|developer|consultant|officer|head of [a-z ]+|associate|director|president|secretary|captain|member|lead(?:er)?|volunteer|tutor|author|founder|researcher|fellow|editor|coordinator|trainee|teacher|barista|receptionist|clerk|treasurer|contributor|interpreter|translator|nurse|chef|lawyer|accountant|auditor|writer|photographer|scientist|specialist|representative|programmer|architect)(?:[（(][^（）()]*[)）])?$/i
export const isPost = (text: string) => text.length <= 40 && POST.test(text)

/** Fields of work that stand for a post beside an employer's name, but name many a project, too. */
const DUTY =
  /(前端|后端|全栈|运维|算法|产品|数据分析|市场|行政|人事|人力|财务|法务|采购|商务|公关|外贸|跟单|物流|仓管|质检|品控|工艺|施工|监理|造价|预算|招聘|讲解|支教|翻译|口译|笔译|摄影|摄像|剪辑|插画|建模|投放|执行|助手|帮工|打工|勤工助学|勤工俭学|接待|审核|课堂|服务|维护|安装|维修)(?:[（(][^（）()]*[)）])?$/
/** Where in an organisation somebody worked. */
export const isDepartment = (text: string) =>
  /^(?!组织|负责|带领|参[与加])(?:.{2,10}(?:部|事业群|中心)|.{1,5}组|.+(?:department|team))$/i.test(
    text,
  ) && !isPost(text)

export const isDuty = (text: string) => text.length <= 16 && DUTY.test(text)

const LEVEL =
  /(博士|硕士|本科|学士|大专|专科|高职|中专|中职|职高|高中|研究生|专升本|在读|交换[生学留]|访学|exchange student|双学位|第二学位|辅修|college diploma|\bmba\b|ph\.?\s?d|master|bachelor|doctor|\b[bm]\.?(?:sc?|a|eng|ed)\b)/i
export const isLevel = (text: string) => LEVEL.test(text)
