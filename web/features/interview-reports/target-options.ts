export interface OptionGroup {
  label: string
  options: { label: string; value: string }[]
}

const group = (label: string, names: string): OptionGroup => ({
  label,
  options: names.split('、').map((name) => ({ label: name, value: name })),
})

export const positionGroups: OptionGroup[] = [
  group('互联网/技术', '前端开发、后端开发、算法、AI/大模型、测试、运维、数据'),
  group('产品/设计', '产品经理、UI/UX设计、用户研究'),
  group('运营/市场', '运营、市场营销、新媒体运营、数据分析'),
  group('销售/客服', '销售、客户经理、客服'),
  group('金融/财务', '财务/会计、投资/理财、风险控制、银行柜员'),
  group('职能支持', '人力资源、行政、法务、采购'),
  group('教育培训', '教师、培训讲师、教育顾问'),
  group('医疗健康', '医生、护士、医疗器械'),
  group('生产制造', '生产管理、质量管理、工艺工程师'),
  group('建筑/房地产', '建筑设计、工程管理、造价'),
  group('服务业', '餐饮服务、酒店管理、零售/导购'),
  group('物流/贸易', '物流、供应链、外贸'),
  group('管培/高管', '管培生、项目管理、高级管理'),
  group('其他', '其他'),
]

export const companyGroups: OptionGroup[] = [
  group('互联网大厂', '字节跳动、腾讯、阿里巴巴、美团、快手、百度、京东、网易、小红书、Bilibili'),
  group('银行/金融', '招商银行、工商银行、中国银行、建设银行、农业银行、中金公司'),
  group('国企/央企', '中国移动、中国电信、中国联通、国家电网、中国烟草'),
  group('外企/名企', '微软、谷歌、亚马逊、苹果、特斯拉'),
]

const plain = (text: string) => text.normalize('NFD').replaceAll(/\p{M}/gu, '').toLowerCase()

/** The options that contain the text, without regard to case and accents. */
export const findOptions = (groups: readonly OptionGroup[], text: string): OptionGroup[] =>
  groups
    .map(({ label, options }) => ({
      label,
      options: options.filter((option) => plain(option.label).includes(plain(text.trim()))),
    }))
    .filter(({ options }) => options.length > 0)
