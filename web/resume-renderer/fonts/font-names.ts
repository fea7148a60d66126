import { type FontCatalogEntry, findFont, standardPdfFonts, webFontCatalog } from './catalog'

/** Chinese families by the names that people here know. */
export const cjkFontDisplayNames: Readonly<Record<string, string>> = {
  FangSong: '仿宋',
  'Hiragino Sans GB': '冬青黑体简体中文',
  KaiTi: '楷体',
  'Microsoft YaHei': '微软雅黑',
  'Noto Sans SC': '思源黑体',
  'Noto Sans TC': '思源黑体（繁中）',
  'Noto Serif SC': '思源宋体',
  'Noto Serif TC': '思源宋体（繁中）',
  'PingFang SC': '苹方',
  SimHei: '黑体',
  SimSun: '宋体',
  'Songti SC': '华文宋体',
  'Source Han Sans SC': '思源黑体（本地）',
  'Source Han Serif SC': '思源宋体（本地）',
  'ZCOOL QingKe HuangYou': '站酷庆科黄油体',
}

export const cjkFontFamilies = [
  'Noto Sans SC',
  'Noto Serif SC',
  'PingFang SC',
  'Microsoft YaHei',
  'Source Han Sans SC',
  'Source Han Serif SC',
  'Songti SC',
  'SimSun',
  'SimHei',
  'KaiTi',
  'FangSong',
  'ZCOOL QingKe HuangYou',
]

/**
 * What a résumé's font lists offer, Chinese families first. A family that can't be printed isn't
 * among them: a résumé would look like another one on paper.
 */
export const selectableFonts: readonly FontCatalogEntry[] = [
  ...new Set([
    ...cjkFontFamilies.flatMap((family) => findFont(family) ?? []),
    ...standardPdfFonts,
    ...webFontCatalog,
  ]),
]

export const fontDisplayName = (family: string): string | undefined =>
  Object.hasOwn(cjkFontDisplayNames, family) ? cjkFontDisplayNames[family] : undefined
