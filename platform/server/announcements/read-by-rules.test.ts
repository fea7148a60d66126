import { expect, it } from 'vitest'
import { readByRules } from './read-by-rules'

it.each([
  ['青禾科技招聘产品实习生，简历发到 hr@qinghe.example', '青禾科技', ['产品实习生'], ''],
  ['海棠银行 · 数据分析\n投递邮箱：hr@haitang.example', '海棠银行', ['数据分析'], ''],
  ['江州市第一医院招聘公告\n简历发送至 hr@hospital.example', '江州市第一医院', [], ''],
  [
    '青禾出版社招聘 2027 届毕业生\n招聘岗位：新媒体编辑\n简历请发送至 hr@qinghe-books.example，邮件主题格式：「姓名-学校-应聘岗位」',
    '青禾出版社',
    ['新媒体编辑'],
    '姓名-学校-应聘岗位',
  ],
  [
    '我们是青禾科技，一家做教育软件的公司，现在想招两名前端开发实习生，有兴趣的同学请把简历发到 hr@qinghe.example，标题写明姓名+学校。',
    '青禾科技',
    ['前端开发实习生'],
    '姓名+学校',
  ],
  [
    '江州市图书馆因工作需要，现面向社会公开招聘编外工作人员3名，其中信息技术岗1名、读者服务岗2名。请于2026年12月10日前将报名表发送至lib@jz.example，邮件主题注明“应聘岗位+姓名”。监督邮箱：jw@jz.example',
    '江州市图书馆',
    ['信息技术岗', '读者服务岗'],
    '应聘岗位+姓名',
  ],
  [
    '海棠银行江州分行2027届校园招聘正式启动！招聘岗位包括管培生、数据分析师和客户经理。请将简历以“姓名-岗位”命名投递至 hr@haitang.example。',
    '海棠银行江州分行',
    ['管培生', '数据分析师', '客户经理'],
    '姓名-岗位',
  ],
  [
    '【招聘】云帆文化传媒有限公司诚聘新媒体运营1人，要求会剪视频，薪资面议，简历发 job@yunfan.example',
    '云帆文化传媒有限公司',
    ['新媒体运营'],
    '',
  ],
  [
    '大家好，我是江州大学计算机学院李明老师，课题组招聘科研助理2名，请发简历到 liming@jzu.example。',
    '江州大学计算机学院',
    ['科研助理'],
    '',
  ],
  [
    '各位同学：微澜医疗正在招募暑期实习生（算法方向），每周到岗四天，感兴趣请联系 intern#weilan.example。',
    '微澜医疗',
    ['暑期实习生（算法方向）'],
    '',
  ],
  [
    '公司名称：远帆出版社\n职位：数字编辑、美术编辑\n邮箱：hr@yuanfan.example',
    '远帆出版社',
    ['数字编辑', '美术编辑'],
    '',
  ],
  [
    '赤竹半导体2027届秋季校园招聘公告\n一、公司简介\n赤竹半导体成立于2009年。\n二、招聘岗位\n芯片验证工程师 5人\n版图工程师 3人\n三、投递方式\nhr@chizhu.example',
    '赤竹半导体',
    ['芯片验证工程师', '版图工程师'],
    '',
  ],
  [
    '北岸测绘院2027届校园招聘公告\n北岸测绘院因工作需要，现公开招聘。\n部门\t岗位\t人数\n数据部\t遥感数据处理工程师\t3\n制图员\t1\n简历发送至 hr@beian.example，邮件主题请注明“姓名+岗位”。',
    '北岸测绘院',
    ['遥感数据处理工程师', '制图员'],
    '姓名+岗位',
  ],
  [
    '松果工作室在江州，做独立游戏。我们想找一位2D美术实习生，远程也可以，作品集和简历发 hi@songguo.example 就行。',
    '松果工作室',
    ['2D美术实习生'],
    '',
  ],
  [
    '急招！阿岚咖啡需要兼职店员，周末能上班的优先，简历投 alan@coffee.example',
    '阿岚咖啡',
    ['兼职店员'],
    '',
  ],
  [
    '江州日报社招聘记者、编辑若干名，详情见官网。hr@jzrb.example',
    '江州日报社',
    ['记者', '编辑'],
    '',
  ],
  [
    '本公司（北辰数据科技有限公司）因业务发展需要，长期招聘Java后端工程师，有意者请将简历发送至hr@beichen.example，邮件标题：姓名-Java-学校',
    '北辰数据科技有限公司',
    ['Java后端工程师'],
    '姓名-Java-学校',
  ],
])('reads employer, jobs and subject out of %j', (text, employer, jobTitles, emailSubject) => {
  expect(readByRules(text)).toMatchObject({ employer, jobTitles, emailSubject })
})

it('takes the addresses that applications go to, however they are disguised, and the day they end', () => {
  const text = `江州市图书馆招聘馆员。报名截止日期：2026年12月5日17:00。
简历发 lib＠jz.example 或 hr(at)jz.example，监督邮箱：jw@jz.example，有问题可以咨询 ask@jz.example
网站管理：webmaster@jz.example`
  expect(readByRules(text)).toMatchObject({
    emails: ['lib@jz.example', 'hr@jz.example'],
    deadline: '2026-12-05',
  })
})

it.each(['a', '1', '诚聘', '主题「', 'a.', 'hr@a.cn ', '，', '岗位\t', ' '])(
  'reads any length of %j in no time',
  (part) => {
    const start = performance.now()
    readByRules(`${part.repeat(300_000)}诚聘工程师`)
    expect(performance.now() - start).toBeLessThan(3000)
  },
)
