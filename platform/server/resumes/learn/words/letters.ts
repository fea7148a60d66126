import { phrases, words } from './lists'

/** What people write to an employer beside their résumé. */

export const letterTitles = phrases(`
  自荐信 | 求职信 | 自 荐 信 | 求 职 信 | 应聘信 | 自荐书 | 求职自荐信 | 申请信 | 致贵公司的一封信 | 动机信 | Cover Letter | COVER LETTER |
  Motivation Letter
`)
export const greetings = phrases(`
  尊敬的领导： | 尊敬的招聘负责人： | 尊敬的人力资源部老师： | 尊敬的校长： | 尊敬的贵公司领导： | 敬爱的老师： | 您好： | 尊敬的院领导： |
  各位面试官老师： | 亲爱的 HR： | 致招聘团队： | 尊敬的张经理：
`)
export const letterTexts = phrases(`
  您好！感谢您在百忙之中阅读我的求职信。 | 我是{school}{major}专业的应届毕业生，从学校就业网看到贵公司的招聘信息。 |
  首先衷心感谢您翻阅我的材料，为一位满腔热情的毕业生开启一扇希望之门。 | 我对贵公司的{post}岗位非常感兴趣，希望能有机会加入。 |
  四年来，我系统学习了专业课程，成绩一直名列前茅。 | 在{org}实习期间，我独立完成了多项任务，得到了主管的肯定。 |
  贵单位的声誉与文化一直令我向往，我相信自己能够胜任这份工作。 | 随信附上我的简历，期待有机会与您面谈。 |
  “海阔凭鱼跃，天高任鸟飞”，希望贵公司给我一个施展才华的平台。 | 虽然我的经验还不算丰富，但我愿意从基层做起，踏实做好每一件小事。 |
  如蒙录用，我一定尽心尽责，与公司共同成长。 | 我的电话是 {phone}，随时恭候您的回音。 | 最后，祝贵公司事业蒸蒸日上，祝您工作顺利！ |
  过去的并不代表未来，勤奋才是真实的内涵。 | 大学期间，我曾担任{clubPost}，组织过多次大型活动，锻炼了沟通与协调能力。 |
  除了课堂所学，我还考取了相关证书，并熟练掌握了常用软件。 | 我了解到贵院重点学科建设成果显著，希望能在这里继续成长。 |
  我热爱这个行业，也做好了长期投入的准备。 | 之所以选择贵校，是因为我认同以学生为本的理念。 | 期盼您的回复。 | 谢谢！
`)
export const farewells = phrases(`
  此致 | 此致敬礼 | 顺颂商祺 | 祝好 | 敬礼！ | 此致 敬礼！ | 敬上
`)
export const chatGreetings = phrases(`
  HR 您好，在网上看到你们招{post}，这是我的简历，麻烦看一下 | 你好，请问还招人吗？我的情况如下 | 领导好，我是{school}大四的，想来实习 | 王姐，简历发你了，帮我转一下 | 哥，这是我的资料，你看看合不合适 |
  您好，打扰了，应聘{post}，以下是个人情况： | 老师好，附上简历，请查收 | Hi，我是从内推群里来的，简历贴在下面 | 【转发】朋友的孩子，{school}毕业，请关照 | 收到，我重新发一份文字版的
`)
export const chatFarewells = phrases(`
  麻烦您啦，等您消息 | 谢谢！ | 方便的话随时打我电话 | 辛苦了，期待面试机会 | 有需要补充的您说 | 以上，谢谢老师 | 图片版稍后发 | 什么时候可以面试呀？ | 祝工作顺利 | 附件里还有一份 PDF
`)
export const signers = words(`
  自荐人： 求职人： 申请人： 应聘者：
`)
export const englishGreetings = phrases(`
  Dear Hiring Manager, | Dear Sir or Madam, | To whom it may concern: | Dear Ms. Chen, | Dear Recruitment Team,
`)
export const englishLetterTexts = phrases(`
  I am writing to apply for the position of {post} advertised on your website. |
  I will graduate from {school} this summer with a degree in {major}. |
  During my internship at {org}, I learned to work under pressure and to take responsibility for my results. |
  I have long admired your company for its commitment to quality. |
  I would welcome the opportunity to discuss how I could contribute to your team. |
  My résumé is enclosed for your review. | Thank you for your time and consideration. |
  I am confident that my skills and enthusiasm make me a strong candidate. |
  Please feel free to contact me at any time.
`)
export const englishFarewells = phrases(`
  Yours sincerely, | Sincerely, | Best regards, | Kind regards, | Yours faithfully,
`)
