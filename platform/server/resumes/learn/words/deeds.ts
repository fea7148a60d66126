import { phrases } from './lists'

/** What people tell of their days at work, at school and in their clubs, as they would say it. */

export const deeds = phrases(`
  每天早会前把前一日的销量填进表格，漏报从每周 {m} 次降到零 | 周末轮两个班，客流高峰时一人看三张台 | 两个月里换了 {n} 版方案，最后用的是第一版 | 独立跑完从报名到结项的全部手续 |
  样本共 {n} 份，回收率 {n}%，其中 {m} 份做了回访 | 一共排了 {n} 场，场均上座 {n}% | 从零学起，三周后能单独上机 | 师傅休假时顶过 {m} 天班，没有停线 | 整理 2019—2023 年的台账，找出 {m} 处重复计费 |
  2024 年 5 月起改为每周两次，学生出勤率提高 {n}% | 带 {m} 名新同学熟悉流程，写了一份 {n} 页的手册 | 全年零投诉，评为季度之星 | 把 {n} 页的说明书改成一张图，贴在操作台边 | 用旧手机做了一个监控，省下 {n} 元 |
  参与三审三校，改出错别字 {n} 处 | 夜间值班 {n} 次，处理突发情况 {m} 起 | 老师傅说我下刀稳 | 负责一楼到四楼的消防器材，每月查一遍 | 跟拍 {m} 天，素材 {n} 小时，剪成 12 分钟 | 提出把两道工序合并，每件节省 {n} 秒 |
  报名人数比上一届多 {n} 人，场地换到了体育馆 | 主讲“怎么读一张财报”，听众 {n} 人 | 为 {n} 户老人上门安装扶手 | 和保安、保洁一起重排了垃圾清运路线 | 设计的吉祥物被做成 {n} 个钥匙扣 | 记录 {n} 种鸟，其中 {m} 种是园区首次记录 |
  月均处理订单 {n} 单，错发率 0.{m}% | 协助主刀医生完成手术 {n} 台，术后随访 {n} 人 | 为患儿讲绘本，让输液室安静下来 | 核对 {n} 个会计科目，补齐缺失凭证 {m} 张 | 走访 {m} 个村，访谈 {n} 位种粮大户 | 准备听证材料两册，出庭旁听 {m} 次 |
  把接口平均响应从 {n}00 毫秒降到 {n} 毫秒 | 修好一台停了半年的旧设备 | 写了 {n} 个用例，覆盖率到 {n}% | 上线当天零回滚 | 日均访问 {n}00 次，代码已开源 | 支持离线使用，安装包只有 {m} MB | 三个人，{n} 天，从草图到能跑的样车 |
  在零下 {m} 度的野外连续工作 {n} 天 | 采样 {n} 个点位，重金属超标的有 {m} 处 | 论文被引用 {m} 次 | 答辩成绩全组第一 | 获导师课题经费支持 {m} 万元 | 数据和代码随论文公开 | 结题评为良好 | 作品入选毕业展并留校收藏 | 成果写进了企业的作业指导书 |
  客房入住率 {n}%，协助处理超售 {m} 次 | 每天开门前试菜、写菜牌 | 一个人守过整个国庆假期的收银 | 会员复购率从 {n}% 涨到 {n}% | 直播 {n} 场，单场最高在线 {n}00 人 | 写的标题点击率是同组平均的 {m} 倍 | 评论区逐条回，两个月回了 {n}00 条 |
  翻译产品手册 {n} 万字，术语表由客户沿用 | 给外宾做陪同口译，每次 3 小时左右 | 审读来稿 {n} 篇，采用 {m} 篇 | 采写的《{m} 平方米的理发店》被多家媒体转载 | 版面获当月好稿 | 盯过两次夜班大样，没有出错 | 新生群从 {n} 人管到 {n}00 人 |
  筹到赞助 {m} 万元，结余全部捐给山区小学 | 社员从 {m} 人发展到 {n} 人 | 每学期办 {m} 次读书会，坚持了两年 | 晚会 {n} 个节目，彩排四遍，准时开场 | 招新海报贴满三个食堂 | 组织献血 {n} 人次，合计 {n}000 毫升 | 陪 {m} 名留守儿童过了一个暑假 |
  负责灯光，一场戏 {n} 个点位不看本 | 首演当晚加演一场 | 巡演 {m} 城，每场前自己装台 | 为动画短片画了 {n}0 张原画 | 建模、贴图、渲染一人完成，用时 {m} 周 | 字体共 {n}00 字，已免费发布 | 展期三周，观众 {n}00 余人 | 配色参考了 {n} 张老照片 |
  按图施工，放线误差小于 {m} 毫米 | 每日巡查脚手架、临边和用电，发隐患单 {n} 张 | 清点钢筋 {n} 吨，对出少送 {m} 捆 | 跟完一整个竣工结算 | 桩基检测 {n} 根，全部合格 | 参加夜间浇筑 {m} 次 | 画了 {n} 张节点大样，被现场直接采用 | 协助工程师做沉降观测，每周一报 |
  拆装同型号发动机 {m} 台，能听声辨故障 | 换线时间由 {n} 分钟压到 {m} 分钟 | 调了两百多次参数，良率升到 {n}% | 编写示教程序 {m} 套 | 处理客诉 {n} 件，全部 48 小时内答复 | 把备件按使用频率重新编号 | 配合年检，提交材料 {n} 份 | 参与两次停产检修 |
  接种疫苗 {n}00 头次，记录死淘原因 | 大棚温湿度每两小时记一次 | 新品种亩产增加 {m}% | 指导农户用药 {n} 人次 | 嫁接成活率 {n}% | 从选种到测产走完一整季 | 养过 {m} 个品种的虾苗 |
  班里 {n} 个孩子，没有一个掉队 | 期末平均分年级第 {m} | 每周给家长写一封信 | 一节公开课，得到教研组肯定 | 自编识字儿歌 {n} 首 | 带出两名市级作文奖学生 | 续班率 {n}% | 批改作文 {n} 篇，每篇都写评语 |
  编制预算 {n} 万元，实际执行偏差 {m}% | 询证函寄出 {n} 份，全部收回 | 独立负责往来款和固定资产两个科目 | 走访 {m} 家门店核对存货 | 用脚本代替手工合并，月结提前 {m} 天 | 写行业点评 {n} 篇，两篇被转发给客户 | 跟踪 {n} 只股票，每周更新模型 | 电话营销每日 {n}0 通，成交 {m} 单 |
  担任期间部门获评优秀 | 主要做前台接待、收发快递和会议室预订 | 日常：排班、对账、盘点 | 内容包括拍照、修图、上架 | 任务是把纸质档案变成能搜索的表格 | 职责为数据录入与核验 | 工作语言为英语 | 后被留用半年 | 转正后未继续，因返校上课 | 因表现突出提前结束试用
`)
export const englishDeeds = phrases(`
  Kept the front desk running alone on Sundays | Three prototypes in five weeks; the last one is still in use | Average attendance rose from {n} to {n}0 | Shadowed two senior consultants on client visits | Response time down by {n}% |
  Wrote the weekly newsletter, read by {n}00 students | Co-authored a {n}-page report that was sent to the city council | Interviewed {n} shop owners about rising rents | Ranked in the top {m}% of {n}00 teams |
  Handled cash, stock and two very old printers | Took minutes in English and Mandarin | Presented findings to a panel of {m} partners | Trained {m} newcomers, two of whom took over the team | Raised {n}00 pounds for the food bank |
  Reconciled {n}0 supplier accounts and recovered double payments | Calibrated sensors and logged results every two hours | Simulated {n} load cases in ANSYS and cut the bracket's weight by {n}% | Released under the MIT licence with {n}0 stars |
  Planned a two-day trip for {n} exchange students | Mentored by the head of research; thesis grade: distinction | Translated {n} exhibition labels and recorded the audio guide | Responsible for sampling, titration and waste disposal |
  Daily stand-ups, code reviews and one memorable outage | Cut onboarding from {m} days to one | Ran A/B tests on {n},000 users | Cleaned survey data in Stata and drew all figures
`)
/** How people speak of themselves when nobody has told them what to say. */
export const selfTold = phrases(`
  话不多，交给我的事会有回音 | 喜欢把东西拆开看，再装回去 | 记性好，见过一次的客人叫得出名字 | 怕麻烦，所以把重复的事写成脚本 | 手稳，心也稳 | 从小在菜市场长大，不怕和人讨价还价 | 能熬夜，但更愿意把事情提前做完 | 不太会喝酒，很会写方案 |
  跑过 {m} 次马拉松，知道后半程怎么分配力气 | 写字慢，出错少 | 带过孩子，也带过团队，发现耐心是通用的 | 遇到不懂的先查，查不到再问，问完会记下来 | 相信好的设计是别人感觉不到的 | 对数字敏感，对人也有好奇心 | 两次转专业，终于找到愿意一直做的事 |
  能听懂三种方言 | 习惯随身带卷尺 | 做事留底，交接不慌 | 不追热点，追根源 | 父母都是工人，我知道一件东西做好要多少道工序 | 希望在一个地方待得久一点，把一门手艺做深 | 喜欢早起，早上七点到九点效率最高 | 曾经很怕上台，后来主持了 {m} 场活动 |
  在车间待过，知道图纸和实物差在哪里 | 看重团队里的诚实 | 愿意从最基础的岗位做起，三年内成为能带人的人 | 英语不算漂亮，但敢开口 | 有些较真，朋友说这是优点 | 可以长期出差，行李箱一直是收拾好的
`)
