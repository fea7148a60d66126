import { CITIES } from '@/platform/server/resumes/places'
import { words } from './lists'

/** Who somebody is, and where they live or want to work. */

export const surnames = words(`
  王 李 张 刘 陈 杨 黄 赵 吴 周 徐 孙 马 朱 胡 郭 何 高 林 罗 郑 梁 谢 宋 唐 许 韩 冯 邓 曹 彭 曾 肖 田 董 袁 潘 于 蒋 蔡 余 杜 叶 程 苏 魏 吕 丁
  任 沈 姚 卢 姜 崔 钟 谭 陆 汪 范 金 石 廖 贾 夏 韦 付 方 白 邹 孟 熊 秦 邱 江 尹 薛 闫 段 雷 侯 龙 史 陶 黎 贺 顾 毛 郝 龚 邵 万 钱 严 覃 武 戴
  莫 孔 向 汤 欧阳 上官 司徒 诸葛 慕容 皇甫 那 苗 裴 单 解 阮 桑 农 阿
`)
export const given = words(`
  伟 芳 娜 敏 静 丽 强 磊 军 洋 勇 艳 杰 娟 涛 明 超 霞 平 刚 桂英 子涵 浩宇 梓轩 雨桐 欣怡 思源 一诺 宇航 嘉怡 俊熙 诗涵 晨曦 若曦 子墨 奕辰 佳琪 雅婷
  志强 建国 晓东 海燕 文博 天宇 雪梅 丹丹 婉清 知行 望舒 云帆 景行 安然 可欣 小满 春生 立夏 秋白 冬梅 思远 念慈 书瑶 沐阳 星辰 予安 清扬 如意 家豪 国栋 凯 鑫 楠
  瑶 琳 晗 彤 睿 昊 玥 钰 桐 澍
`)
export const nations = words(`
  汉族 汉 回族 壮族 满族 苗族 土家族 彝族 蒙古族 藏族 维吾尔族 布依族 侗族 瑶族 朝鲜族 白族
`)
export const parties = words(`
  中共党员 中共预备党员 预备党员 共青团员 团员 群众 党员 入党积极分子 中国共产党党员 民盟盟员
`)
export const towns = words(`
  北京 上海 广州 深圳 杭州 南京 苏州 成都 武汉 西安 重庆 天津 长沙 郑州 青岛 济南 合肥 福州 厦门 宁波 无锡 昆明 贵阳 南宁 海口 太原 石家庄 沈阳 大连 长春 哈尔滨
  兰州 银川 西宁 乌鲁木齐 呼和浩特 拉萨 南昌 温州 佛山 东莞 珠海 中山 惠州 绍兴 嘉兴 徐州 洛阳 襄阳 宜昌 株洲 绵阳 遵义 桂林 柳州 大理 临沂 烟台 潍坊 扬州 镇江
  泰州 芜湖 安庆 赣州 九江 泉州 漳州 汕头 湛江
`)
export const provinces = words(`
  江苏 浙江 安徽 福建 江西 山东 河南 湖北 湖南 广东 广西 海南 四川 贵州 云南 陕西 甘肃 青海 辽宁 吉林 黑龙江 河北 山西 内蒙古 宁夏 新疆
`)
export const districts = words(`
  西湖区 浦东新区 天河区 南山区 朝阳区 海淀区 武侯区 洪山区 雁塔区 鼓楼区 江宁区 岳麓区 金水区 市南区 历下区 包河区 思明区 鄞州区 滨湖区 官渡区 沙坪坝区 余杭区 姑苏区
  高新区 经开区
`)
export const shortDistricts = words(`
  南山 海淀 浦东 天河 武侯 鼓楼 江宁 雁塔 洪山 余杭 福田 番禺 高新区 滨江 杨浦 渝北
`)
export const roads = words(`
  国定路 学府路 中山北路 人民大道 解放路 长江中路 创新大道 珞喻路 文苑路 东风东路 书院街 翠柏里
`)
export const fields = words(`
  供应链 运营 市场 数据 行政 财务 人事 研发 产品 销售 前端 后端 测试 算法 品牌 内容 临床护理 教学 物流 采购 法务 翻译 设计 会计 审计 社工 安保 餐饮 酒店前厅
  农技推广 育种研究 生物医药研发 机械设计 新媒体 交互设计 财务分析 行业研究
`)
export const industries = words(`
  企业服务 互联网 教育培训 医疗健康 新能源 快消 制造业 金融 电商 游戏 文旅 房地产 汽车 物流 半导体 不限行业 公共事业
`)
const rarerTowns = words(`
  晋江 诸暨 溧阳 都江堰 香格里拉 敦煌 井冈山 丹阳 余姚 海宁 瑞安 龙港 胶州 寿光 高密 邹城 禹州 巩义 醴陵 凤凰 阳朔 北流 五指山 琼海 建水 腾冲 满洲里 二连浩特 珲春
  东港
`)
export const allTowns = [
  ...CITIES.filter((town) => !/全国|三角|湾区|江浙沪|京津冀/.test(town)),
  ...rarerTowns,
]
