import { expect, test } from 'vitest'
import { findMeant, splitLevels } from './meaning'
import type { Place } from './places'

test.each([
  ['工学学士', '请选择 学士 无学位', '学士'],
  ['本科（在读）', '大专 本科 硕士', '本科'],
  ['一个月内', '一周以内 一个月以内', '一个月以内'],
  ['一周内', '随时 1周内 2周内', '1周内'],
  ['十五天以内', '5天内 15天内 25天内', '15天内'],
  ['1个月内', '11个月内 12个月内', undefined],
  ['专业前10%', '前5% 前10% 10%', '前10%'],
  ['共青团员', '中国共产党党员 中国共产主义青年团团员', '中国共产主义青年团团员'],
  ['中共党员', '中国共产党预备党员 中国共产党党员', '中国共产党党员'],
  ['江西大学', '江西师范大学 江西科技师范大学', undefined],
  ['可接受', '可不接受 看情况', undefined],
  ['非党员', '党员 团员', undefined],
  ['8-10k', '6001-8000元 8001-10000元 面议', '8001-10000元'],
  ['10000元', '1k 9k 10k 11k', '10k'],
  ['2004-09-18', '17 18 19', undefined],
  ['22K', '15-20K 20-25K 25-30K 面议', '20-25K'],
  ['2.2万/月', '15k-20k 20k-25k 25k以上', '20k-25k'],
  ['22k', '1.5-2万 2-2.5万', '2-2.5万'],
  ['15万左右', '8万以下 8-12万 12-18万 25万以上', '12-18万'],
  ['35K', '25-30K 30K以上', '30K以上'],
  ['20K', '15-20K 20-25K', undefined],
  ['英语、日语', '英语 日语', undefined],
])('%s of %s means %s', (wanted, offered, meant) => {
  expect(findMeant(offered.split(' '), wanted)).toBe(meant)
})

test.each([
  ['湖北武汉', '湖北省 湖南省', ['湖北省', '武汉']],
  ['浙江省杭州市西湖区', '江苏› 浙江›', ['浙江›', '杭州市西湖区']],
  ['新疆维吾尔自治区喀什', '西藏 新疆', ['新疆', '喀什']],
  ['青岛市北区', '济南市 青岛市', ['青岛市', '北区']],
])('%s begins with one of %s', (value, offered, levels) => {
  const places = offered.split(' ').map((text) => ({ text }) as Place)
  expect(splitLevels(places, value)).toEqual(levels)
})
