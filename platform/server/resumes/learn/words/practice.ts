import { phrases, words } from './lists'

/** What skills are put together from: something, and what one does with it. */

export const matters = words(`
  钢琴 吉他 尤克里里 古筝 架子鼓 声乐 民族舞 水彩 素描 油画 版画 漆艺 陶艺 剪纸 简笔 皮具 首饰 木工 布艺 数据 报表 文献 专利 合同 案例 卷宗 心理 情绪 运动 体能 康复 步态 平衡 营养 幼儿 亲子 老年 社区
  视频 音频 图像 字幕 画面 三维 场景 角色 界面 图标 网络 服务器 交换机 存储 日志 漏洞 接口 数据库 前端 电路 信号 射频 天线 传感器 电机 液压 气动 模具 夹具 刀具 齿轮 轴承 管道 锅炉 水泵 变电站 电缆
  土壤 水质 大气 植物 昆虫 种子 果树 菌种 细胞 蛋白 基因 病理 切片 血液 尿液 影像 药品 中药 饮片 伤口 静脉 呼吸机 口腔 眼底 成本 税务 发票 资金 预算 信贷 保单 库存 订单 仓储 路线 船期 报关 采购 招标
  客户 会员 直播 短视频 社群 活动 展会 赞助 舆情 采访 稿件 版面 封面 字体 海报 课程 教案 题库 家长 课堂 档案 公文 会议 接待 礼仪 行程 菜单 摆台 酒水 咖啡 面点 茶叶 花艺 宠物 牛羊 水产 农机 无人机 测量
  地形 岩芯 矿石 钻孔 桩基 钢筋 幕墙 脚手架 隧道 轨道 机车 船体 机翼 电池 光伏 风机 包装 纺织 服装 皮革 香精 涂料 塑料 陶瓷 玻璃
`)
export const doings = words(`
  弹唱 演奏 伴奏 编曲 教学 绘制 写生 雕刻 烧制 修复 清洗 采集 整理 检索 撰写 审查 起草 归档 疏导 辅导 训练 评估 筛查 贴扎 放松 照护 喂养 观察 剪辑 调色 录制 混音 降噪 渲染 建模 绑定 设计 排版 配置 巡检 部署
  备份 分析 挖掘 标注 调试 仿真 焊接 测试 选型 拆装 保养 维修 加工 检验 取样 培养 鉴定 分离 提取 纯化 测序 染色 镜检 阅片 炮制 换药 穿刺 护理 消毒 核算 申报 开具 管理 编制 审核 理赔 盘点 跟踪 规划 谈判 投标
  维护 运营 主持 策划 搭建 拓展 监测 写作 编辑 校对 修图 拍摄 讲解 批改 沟通 组织 记录 布置 安排 品评 拉花 制作 审评 拼配 修剪 嫁接 育苗 放样 测绘 编录 支护 验收 翻译 速写 创作
`)
/** What people write behind a tool's name. */
export const uses = words(`
  爬虫 函数 数据透视表 修图 剪辑 建模 制图 编程 开发 数据分析 自动化 脚本 排版 后台 小程序 可视化 二次开发 数据处理 平面设计 统计分析 编曲 调色 布线 画图 基础 进阶 图表 插件 仿真 三维建模 运维 模板
`)
export const packages = phrases(`
  Obsidian | Logseq | Coze | Dify | ComfyUI | Stable Diffusion | Midjourney | ChatGPT | Cursor | VS Code | IntelliJ IDEA | PyCharm | DataGrip | Navicat | Xshell | Wireshark | Packet Tracer |
  GNS3 | VMware | Proxmox | OpenWrt | Home Assistant | ESP32 | Raspberry Pi | Jetson Nano | PX4 | Gazebo | Isaac Sim | CARLA | Webots | MuJoCo | OpenFOAM | XFlow | Star-CCM+ | AVL Cruise | CarSim | Simulink |
  Simcenter | Moldflow | PowerMill | Cimatron | 中望 CAD | 浩辰 CAD | CAXA | 鸿业 | 理正 | 探索者 | 斯维尔 | 宏业清单 | Navisworks | Dynamo | Grasshopper | Ecotect | PHOENICS | 湘源控规 | SuperMap | MapGIS | GeoStudio |
  Surfer | Petrel | Eclipse | Surpac | Datamine | PLAXIS | MODFLOW | SWMM | GaBi | SimaPro | RStudio | Jupyter | SQLite | ClickHouse | Doris | Kettle | FineBI | 帆软报表 | 观远 BI | 神策分析 | GrowingIO | 友盟 |
  千川 | 生意参谋 | 飞瓜数据 | 蝉妈妈 | 新榜 | 易撰 | 剪映专业版 | 必剪 | 达芬奇 | Edius | Vegas | Cubase | GarageBand | Sketchbook | SAI | 优动漫 | MagicaVoxel | Spine | Cocos Creator | Godot | RPG Maker | Twine |
  畅捷通 | 浪潮 GS | SAP MM | Oracle NetSuite | 聚水潭 | 旺店通 | 店小秘 | 单证通 | Sea-Web | 99 单证 | HotelOS | 石基 | 客如云 | 二维火 | 美团管家 | 问卷网 | 腾讯问卷 | Qualtrics | ATLAS.ti | MAXQDA | Stata MP |
  Gretl | Bloomberg | Capital IQ | PitchBook | 企查查 | 天眼查 | 国泰安 CSMAR | CNRDS | Choice 金融终端 | 彭博 | 聚源 | Lexis | HeinOnline | 元典 | 无讼 | 法信 | Tmxmall | Déjà Vu X3 | 云译客 | ABBYY FineReader |
  SigmaPlot | Prism 9 | CellProfiler | Cytoscape | STRING | BLAST | MEGA | Bowtie2 | STAR | Galaxy | SnapGene | Primer Premier | AutoDock | GROMACS | VASP | Multiwfn | TopSpin | Avantage | DigitalMicrograph | Jade |
  医渡云 | 卫宁 HIS | EDC 系统 | EpiData | Medidata Rave | 康复评定量表 | 希沃易课堂 | 剪辑师 | 班小二 | 钉钉课堂 | Scratch | Arduino IDE | micro:bit | LEGO EV3 | Kodu | 乐理 | 打谱软件 | 西贝柳斯
`)
