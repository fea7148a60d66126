/** Towns and provinces, as they stand beside a name, an employer or a wish. */

const PROVINCES =
  '北京 天津 上海 重庆 河北 山西 辽宁 吉林 黑龙江 江苏 浙江 安徽 福建 江西 山东 河南 湖北 湖南 广东 海南 四川 贵州 云南 陕西 甘肃 青海 台湾 内蒙古 广西 西藏 宁夏 新疆 香港 澳门'

const TOWNS = `
河北：石家庄 唐山 秦皇岛 邯郸 邢台 保定 张家口 承德 沧州 廊坊 衡水 雄安
山西：太原 大同 阳泉 长治 晋城 朔州 晋中 运城 忻州 临汾 吕梁
内蒙古：呼和浩特 包头 乌海 赤峰 通辽 鄂尔多斯 呼伦贝尔 巴彦淖尔 乌兰察布 锡林郭勒
辽宁：沈阳 大连 鞍山 抚顺 本溪 丹东 锦州 营口 阜新 辽阳 盘锦 铁岭 朝阳 葫芦岛
吉林：长春 四平 辽源 通化 白山 松原 白城 延边 延吉
黑龙江：哈尔滨 齐齐哈尔 鸡西 鹤岗 双鸭山 大庆 伊春 佳木斯 七台河 牡丹江 黑河 绥化
江苏：南京 无锡 徐州 常州 苏州 南通 连云港 淮安 盐城 扬州 镇江 泰州 宿迁 昆山 江阴 常熟 张家港
浙江：杭州 宁波 温州 嘉兴 湖州 绍兴 金华 衢州 舟山 台州 丽水 义乌
安徽：合肥 芜湖 蚌埠 淮南 马鞍山 淮北 铜陵 安庆 黄山 滁州 阜阳 宿州 六安 亳州 池州 宣城
福建：福州 厦门 莆田 三明 泉州 漳州 南平 龙岩 宁德
江西：南昌 景德镇 萍乡 九江 新余 鹰潭 赣州 吉安 宜春 抚州 上饶
山东：济南 青岛 淄博 枣庄 东营 烟台 潍坊 济宁 泰安 威海 日照 临沂 德州 聊城 滨州 菏泽
河南：郑州 开封 洛阳 平顶山 安阳 鹤壁 新乡 焦作 濮阳 许昌 漯河 三门峡 南阳 商丘 信阳 周口 驻马店 济源
湖北：武汉 黄石 十堰 宜昌 襄阳 鄂州 荆门 孝感 荆州 黄冈 咸宁 随州 恩施 仙桃 潜江 天门
湖南：长沙 株洲 湘潭 衡阳 邵阳 岳阳 常德 张家界 益阳 郴州 永州 怀化 娄底 湘西 吉首
广东：广州 韶关 深圳 珠海 汕头 佛山 江门 湛江 茂名 肇庆 惠州 梅州 汕尾 河源 阳江 清远 东莞 中山 潮州 揭阳 云浮
广西：南宁 柳州 桂林 梧州 北海 防城港 钦州 贵港 玉林 百色 贺州 河池 来宾 崇左
海南：海口 三亚 三沙 儋州
四川：成都 自贡 攀枝花 泸州 德阳 绵阳 广元 遂宁 内江 乐山 南充 眉山 宜宾 广安 达州 雅安 巴中 资阳 阿坝 甘孜 凉山 西昌
贵州：贵阳 六盘水 遵义 安顺 毕节 铜仁 凯里 都匀 兴义
云南：昆明 曲靖 玉溪 保山 昭通 丽江 普洱 临沧 楚雄 红河 文山 西双版纳 大理 德宏
西藏：拉萨 日喀则 昌都 林芝 山南 那曲
陕西：西安 铜川 宝鸡 咸阳 渭南 延安 汉中 榆林 安康 商洛 杨凌
甘肃：兰州 嘉峪关 金昌 白银 天水 武威 张掖 平凉 酒泉 庆阳 定西 陇南 临夏 甘南
青海：西宁 海东
宁夏：银川 石嘴山 吴忠 固原 中卫
新疆：乌鲁木齐 克拉玛依 吐鲁番 哈密 昌吉 伊犁 伊宁 阿克苏 喀什 和田 库尔勒 石河子 阿拉尔
台湾：台北 新北 高雄 台中 台南 新竹`
  .trim()
  .split('\n')
  .map((line) => line.split(/[：\s]/))

const AREAS = '江浙沪 长三角 珠三角 京津冀 大湾区 全国'.split(' ')
export const CITIES = [...TOWNS.flatMap(([, ...towns]) => towns), ...AREAS]

const PROVINCE = `(?:${PROVINCES.replaceAll(' ', '|')})(?:省|市|(?:壮族|回族|维吾尔)?自治区)?`
const CITY = String.raw`(?:(?:${CITIES.join('|')})市?|\p{Script=Han}{2,4}(?<![超夜门城])市)`
const DISTRICT = String.raw`\p{Script=Han}{1,4}(?<![校社园地厂])[区县旗]`
const PLACE = new RegExp(
  String.raw`^(?:中国[\s·]?)?(?:${PROVINCE}|(?:${PROVINCE})?[\s·-]?${CITY})(?:[\s·-]?${DISTRICT})?$`,
  'u',
)
const PLACE_ABROAD =
  /^(?:[A-Z][\p{Letter} .'-]+, ?)?(?:China|Hainan|Guangdong|Guangxi|Zhejiang|Jiangsu|Jiangxi|Sichuan|Shandong|Shanxi|Shaanxi|Hubei|Hunan|Hebei|Henan|Fujian|Anhui|Yunnan|Guizhou|Gansu|Liaoning|Jilin|Heilongjiang|Xinjiang|Inner Mongolia|Hong Kong|Singapore|Japan|UK|United Kingdom|England|USA?|United States|Canada|Australia|Germany|France|[A-Z]{2}|Beijing|Shanghai|Guangzhou|Shenzhen|Hangzhou|Nanjing|Ningbo|Suzhou|Wuhan|Chengdu|Tianjin|Chongqing|Xi[’']?an|Xiamen|Qingdao|Dalian|Changsha|Zhengzhou|Jinan|Hefei|Kunming|Harbin|Shenyang|Fuzhou|Zhuhai|Macau|Taipei|London|Edinburgh|Manchester|New York|Boston|Chicago|Seattle|San Francisco|Los Angeles|Toronto|Vancouver|Sydney|Melbourne|Paris|Berlin|Munich|Geneva|Zurich|Tokyo|Osaka|Kyoto|Seoul|Amsterdam|Madrid|Milan|Rome|Vienna|Brussels)$/u

/** "洛阳市涧西区", "深圳 盐田区" and "Yangpu District, Shanghai" lie in a town. */
export const townOf = (address: string) =>
  new RegExp(`^(?:${PROVINCE})?[\\s·-]?(${CITY})`, 'u').exec(address)?.[1] ??
  /^(?:[\w ]+ District, )?([A-Z][\w ’'-]+)(?:,|$)/.exec(address)?.[1] ??
  address

export const isPlace = (text: string) => PLACE.test(text) || PLACE_ABROAD.test(text)

/** "江苏南京", "江苏省/南京市" and "南京市" are one town. */
export function townIn(place: string): { province: string; town: string } | undefined {
  const plain = place.replaceAll(/[\s/·-]/g, '')
  const found = TOWNS.flatMap(([province = '', ...towns]) =>
    towns.map((town) => ({ province, town })),
  )
  return found.find(({ province, town }) =>
    new RegExp(`^(${province}(省|(壮族|回族|维吾尔)?自治区)?)?${town}市?$`).test(plain),
  )
}

/** "陕西省西安市碑林区" in its steps, as lists ask for them one after the other; empty where it doesn't say. */
export function stepsOf(place: string): [province: string, town: string, district: string] {
  const plain = place.replaceAll(/[\s/·-]/g, '')
  const [province = ''] = new RegExp(`^${PROVINCE}`, 'u').exec(plain) ?? []
  const rest = plain.slice(province.length)
  const [town = ''] = new RegExp(`^${CITY}`, 'u').exec(rest) ?? []
  const district = rest.slice(town.length)
  return [province || (townIn(town)?.province ?? ''), town || district, town && district]
}
