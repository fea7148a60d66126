import type { Dice } from './dice'
import { words } from './words/lists'

/** Names that nobody has heard of: a list of words would soon be all that the reader knows. */

const SYLLABLES = words(
  'Ka Vo Lu Ter Mi Zon Syn Ox Qui Pro Dyn Flu Gra Nex Bio Cor Lab Sim Vis Ax Tri Mo Del Sar Pho Gen Map Stat Plex Rho Um Bri Cal Den',
)
const CHARACTERS = Array.from(
  '云山海川林石木禾风火星月明华盛兴瑞祥和安康宁福德信诚博达远通智慧创新锐捷飞翔腾跃龙凤麟鹏鹤燕松柏竹梅兰菊荷莲桃李杏柳槐桑麦稻谷田园溪泉湖江河波涛澜渊泽润雨露霜雪冰晶玉珠金银铜铁钢小大一乙子之若如知行思念书画琴棋墨砚青红蓝紫白黑天地人心光影声色春夏秋冬晨暮晚朝北南东西中上元初始末方圆',
)

export const createCoined = ({ chance, int, pick }: Dice) => ({
  latin(): string {
    const name = Array.from({ length: int(1, 3) }, (_, at) =>
      at === 0 ? pick(SYLLABLES) : pick(SYLLABLES).toLowerCase(),
    ).join('')
    const end = chance(0.2)
      ? pick([' Pro', ' Studio', ' 3', '.js', ' 2024', '-X', '+', ' Lite', '-PTE'])
      : ''
    return (chance(0.25) ? name.toUpperCase() : name) + end
  },
  han: (length = int(2, 3)): string => Array.from({ length }, () => pick(CHARACTERS)).join(''),
})
