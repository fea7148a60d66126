import { phrases, words } from './lists'

/** What people know how to use and to do, and which tests and certificates they have passed. */

export const software = phrases(`
  Adobe Photoshop | Adobe Illustrator | After Effects | Premiere Pro | Final Cut Pro | DaVinci Resolve | Cinema 4D |
  Clip Studio Paint | Procreate | Adobe XD | Adobe Audition | Pro Tools | Logic Pro X | Ableton Live | FL Studio |
  Microsoft Office | MS Office | Office 办公软件 | Microsoft Excel | Excel VBA | Excel 函数 | Power BI | Power Query |
  Google Analytics | Google Sheets | Spring Boot | Spring Cloud | MyBatis | Vue 3 | React Native | Node.js | Next.js |
  Ruby on Rails | ASP.NET | C# | .NET | Objective-C | Android Studio | Visual Studio Code | Visual Basic | Unity 3D |
  Unreal Engine 5 | Linux 内核 | Shell 脚本 | Ubuntu | Nginx | RabbitMQ | Elasticsearch | PostgreSQL | SQL Server |
  Oracle | MongoDB | Apache Flink | Hive SQL | Amazon S3 | Kubernetes | GitLab CI | Jenkins | JMeter | Postman | Selenium |
  Burp Suite | Kali Linux | Nmap | Altium Designer | Cadence Virtuoso | Keil MDK | Multisim | LabVIEW | Quartus II |
  HFSS | CST Studio | Siemens NX | UG NX | Creo | Autodesk Inventor | Fusion 360 | Solid Edge | Mastercam | HyperMesh |
  COMSOL Multiphysics | Aspen Plus | AutoCAD Civil 3D | 天正建筑 | Tekla Structures | MIDAS Civil | 盈建科 | 广联达 GTJ |
  品茗施工 | 酷家乐 | V-Ray | Enscape | Adobe Lightroom | Substance Painter | ZBrush | Maya | Houdini | Nuke | Live2D |
  ArcGIS Pro | QGIS | ENVI | Google Earth Engine | SNAP | GraphPad Prism | FlowJo | ImageJ | PyMOL | ChemOffice |
  Gaussian | Materials Studio | MestReNova | JMP | Minitab | Mplus | AMOS | NVivo | RevMan | EndNote | NoteExpress | Zotero |
  CiteSpace | 问卷星 | 通达信 | 东方财富 Choice | Bloomberg Terminal | 万得 Wind | 用友 U8 | 用友 NC | 金蝶 K3 | 金蝶云星空 |
  航天金税开票 | SAP FICO | Oracle ERP | 鼎捷 ERP | 管家婆 | 钉钉 | 腾讯文档 | 企业微信 | 石墨文档 | XMind | Visio |
  ProcessOn | Axure RP | 蓝湖 | 即时设计 | 稿定设计 | 美图秀秀 | Canva 可画 | 135 编辑器 | 小红书蒲公英 | 巨量引擎 |
  抖音创作服务平台 | 希沃白板 5 | 几何画板 | GeoGebra | ClassIn | 雨课堂 | 班级优化大师 | 威科先行 | 北大法宝 |
  Alpha 法律智能 | 中国裁判文书网 | SDL Trados | memoQ | Déjà Vu | Sibelius | MuseScore | Opera PMS | 西软 | 绿云 PMS |
  Amadeus | 中航信 eTerm | FlexSim | Plant Simulation | WMS 系统 | TMS | 海关单一窗口 | HIS 系统 | 东软 HIS | PACS |
  TensorRT | OpenCV | scikit-learn | Hugging Face | LangChain | Pandas | NumPy | ggplot2 | Seurat | Snakemake | DESeq2 |
  kdb+/q | VBA | LaTeX | Markdown | Notion | Jira | Trello | Salesforce | HubSpot | QuickBooks | Xero | C/C++ | HTML/CSS |
  HTML5 | CSS3 | jQuery | TCP/IP | UI/UX | CI/CD | A/B Test | PS | PR | AE | AI | C4D | CAD | SU | CDR
`)
export const techniques = words(`
  留置针护理 心电监护 吸痰 导尿 无菌操作 换药缝合 气管插管 胸腔穿刺 腰椎穿刺 超声引导穿刺 伤口造口护理 新生儿护理 中药炮制 针灸 推拿手法 拔罐 正畸取模 根管治疗 配镜验光
  血常规检验 微生物培养 细胞转染 流式细胞术 免疫荧光 动物造模 qPCR RNA提取 ELISA 气相色谱 原子吸收光谱 滴定分析 样品前处理 土壤采样 植物组织培养 杂交授粉 疫苗接种 牛羊接产
  焊条电弧焊 氩弧焊 二保焊 车工 铣工 钳工装配 数控编程 手工编程 模具拆装 工业机器人示教 PLC梯形图 变频器调试 电气接线 电路焊接 示波器使用 变压器检修 登高作业 汽车四轮定位
  发动机拆装 新能源三电检测 钣金喷漆 测量放线 水准仪 全站仪 GPS测量 钢筋翻样 工程算量 施工组织设计 混凝土试块制作 沙盘模型 手绘表现 版面编排 字体设计 丝网印刷 陶艺拉坯
  木工 服装打版 立体裁剪 化妆造型 灯光布置 航拍 分镜脚本 调色 录音混音 新闻采写 选题策划 深度访谈 问卷设计 焦点小组 回归分析 数据清洗 数据可视化 网络爬虫 财务建模 估值分析
  尽职调查 凭证装订 纳税申报 成本核算 合同审查 类案检索 法律文书写作 同声传译 交替传译 视译 客诉处理 中式铺床 西餐摆台 红酒品鉴 咖啡拉花 蛋糕裱花 刀工 冷拼 叉车驾驶
  商务礼仪 会议速记 公众号排版 短视频脚本 直播带货 社群运营 投放优化 用户画像 竞品分析 原型设计 粉笔字 简笔画 儿歌弹唱 班级管理 手语 急救 擒拿格斗 战术训练 队列指挥
  茶席布置 插花 古筝 二胡 小提琴 合唱指挥 即兴伴奏 民族舞 街舞 篆刻 国画
`)
export const certificates = phrases(`
  医师资格证书 | 执业医师资格证 | 住院医师规范化培训合格证书 | 护士执业证书 | 执业药师（中药学） | 主管护师 | 康复治疗师资格证 | 医学检验技士 |
  健康管理师（三级） | 公共营养师三级 | 高级育婴员 | 保育员（中级） | 养老护理员四级 | 高级中学教师资格证（英语） | 初中数学教师资格证 |
  幼儿园教师资格证书 | 中等职业学校教师资格 | 国际汉语教师证书 | 心理咨询师基础培训合格证 | 法律职业资格证书（A 证） | 专利代理师资格证 |
  企业法律顾问资格 | 初级会计专业技术资格 | 会计从业资格证 | 中级会计职称（实务、经济法已过） | 注册会计师：会计、审计、税法 | 税务师（已过 3 门） |
  CPA 专业阶段通过 4 科 | CFA Level I | FRM 一级 | ACCA 已通过 11 门 | CMA 美国注册管理会计师 | 证券业从业人员资格 | 期货从业资格证 |
  基金从业资格证书 | 银行业专业人员职业资格（初级） | 保险代理人资格证 | 初级经济师（人力资源） | 一级建造师（市政） | 二级建造师（机电工程） |
  二级造价工程师 | 监理工程师 | 安全员 C 证 | 施工员证 | 八大员证（资料员） | 全国 BIM 技能等级一级 | 注册测绘师 | 低压电工作业证 |
  高压电工证 | 焊工操作证 | 特种作业操作证（高处作业） | 电梯检验员证 | 起重机械作业证 | 叉车证 N1 | 钳工高级工 | 数控车工（四级） |
  汽车维修工三级 | 工业机器人操作与运维 1+X 中级 | 1+X 证书（Web 前端开发 中级） | 1+X 幼儿照护职业技能等级证书 | 数字化管理师 |
  计算机技术与软件专业技术资格（中级） | 系统集成项目管理工程师 | 信息系统项目管理师 | 软件评测师 | 网络工程师（软考） | HCIE-Datacom |
  HCIA-AI | CCNA | RHCE | Oracle OCP | AWS Solutions Architect Associate | 阿里云 ACP | CISP | PMP 项目管理 | 六西格玛绿带 |
  ISO9001 内审员 | 质量工程师 | 化工总控工 | 食品检验工 | 农产品食品检验员三级 | 植保员 | 执业兽医资格证 | 国家二级心理咨询师 |
  导游资格证（英语） | 全国导游证 | 前厅服务员中级 | 中式烹调师四级 | 西点师五级 | 调酒师证 | 咖啡师中级证书 | SCA 咖啡师 | 茶艺师（三级） |
  民航乘务员五级 | 民航安全检查员 | 报关员资格 | 国际货运代理资格证 | 跨境电商 B2B 数据运营 | 网络营销师 | 新闻记者证 | 编辑资格证 |
  播音员主持人资格证 | 普通话播音一级甲等 | 全国计算机等级考试二级 | 计算机二级 | 计算机二级（Python） | 计算机二级 MS Office |
  全国计算机二级（C 语言） | 计算机三级（网络技术） | NCRE 二级 | 全国计算机一级 | 英国皇家音乐学院钢琴八级 | 中国舞蹈家协会考级十级 | 二胡九级 | 美术九级 | 书法考级八级 | 跆拳道黑带二段 |
  国家一级运动员（田径） | 国家二级运动员证 | 篮球一级裁判员 | 足球 D 级教练员 | 救生员证 | 健身教练国职五级 | AHA 急救证 |
  红十字会救护员证 | 消防设施操作员（中级） | 保安员证 | 退役军人证 | C1 驾驶证 | B2 驾照 | 机动车驾驶证（C1） | 摩托车驾驶证 |
  无人机驾驶员执照 | 民用无人机操控员执照 | 健康证 | 食品安全管理员证 | 社会工作者职业资格证书（中级） | 助理社会工作师 | 档案管理员证 |
  秘书资格证四级 | 人力资源管理师四级 | 企业人力资源管理师三级 | 劳动关系协调员
`)
export const tests = phrases(`
  英语四级 | 英语六级 | 大学英语四级 | 大学英语六级 | CET-4 | CET-6 | CET4 | CET6 | CET 6 | 四级 | 六级 | 全国大学英语六级考试 |
  雅思 | IELTS | 托福 | TOEFL | TOEFL iBT | GRE | GMAT | LSAT | 托业 | TOEIC | PTE | 多邻国 | 专四 | 专八 | 英语专业四级 | 英语专业八级 | TEM-4 |
  TEM-8 | 考研英语 | 日语能力考 N2 | 日语 N1 | 日语N2 | JLPT N1 | JLPT N2 | TOPIK 5级 | 韩语 TOPIK 四级 | 法语专业四级 | 德语专四 | DELF B2 |
  DALF C1 | TestDaF 4×4 | 德福 | 歌德 B2 | DELE B1 | 俄语专业八级 | 西班牙语专四 | HSK 六级 | TOPIK | HSK | JLPT | 日语能力考试 | 韩语能力考试 | 普通话 | 普通话水平测试 | 普通话等级 |
  CATTI 三级笔译 | CATTI 二级口译 | CATTI 二级笔译 | 上海中级口译 | 全国翻译专业资格水平考试（三级笔译） | BEC 高级 | 剑桥商务英语中级
`)
export const goodMarks = words(`
  良好 优秀 合格 通过 二级甲等 二级乙等 一级乙等 二甲 二乙 一乙 三级甲等
`)
export const fluency = phrases(`
  流利 | 熟练 | 母语 | 日常交流 | 可作为工作语言 | 听说读写流利 | 基础 | 入门 | 能阅读专业文献 | 精通 | 良好 | 听说流利 | 简单会话 | B2 | A2 | C1 | 口语流利
`)
export const englishFluency = phrases(`
  native | fluent | Fluent | Native | conversational | basic | working proficiency | full professional | intermediate | B2 | C1 | Beginner
`)
export const englishTongues = words(`
  English Mandarin Cantonese Japanese Korean French German Spanish Italian Russian Arabic Portuguese Thai Chinese
`)
export const mastery = phrases(`
  精通 | 熟练 | 熟练掌握 | 掌握 | 熟悉 | 了解 | 良好 | 一般 | 入门 | 高级 | 中级 | 初级 | ★★★★ | ★★★☆☆ | ●●●●○ | 90% | 75% | 3 年 | 2年经验
`)
/** What skills are sorted by. */
export const kindsOfSkills = words(`
  编程语言 软件 办公软件 设计工具 设计软件 语言 工具 技术 专业能力 框架 前端 后端 数据库 数据分析 操作系统 硬件 仿真 建模 绘图 制图 剪辑 后期 办公 统计 实验 实验技能 临床 操作 检索工具 教学
  乐器 外语 计算机 开发语言 中间件 运维 测试 机器学习 生信分析 财务软件 平台 其他 专业 通用 核心 精通 熟练 熟悉 了解 掌握 擅长 会用 技能 能力 运营 写作 特长 音乐软件 三维
  渲染 施工 造价 仪器 设备 检索 库 分析 画图 拍摄 手工 运动 球类 在学 常用 拿手 熟练使用 工程 生产 接诊 护理 农事 科研 教具 开发 系统 云服务 版本管理 协作 AI工具
`)
export const kindsOfPapers = words(`
  证书 外语 英语 语言 考试 资格 计算机 职业资格 英语水平 外语水平 其他 普通话 驾照 技能等级 专业证书 等级证书 从业资格 成绩 已获证书 持有 执照 考过 证件 资质 从业 健康 职称 认证 语言证书 计算机等级 技能证书 英语成绩
`)
