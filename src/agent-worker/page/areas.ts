import { PROVINCES, TOWNS } from '@/web/model/towns'
import { splitLevels } from './meaning'
import { levelsOf, type Place, plain } from './places'

/** 浙江大学 and 江苏银行 are called after places, and lie in no list of them. */
const IS_NAMED_AFTER = /(大学|学院|学校|中学|银行|公司|集团|医院|[厂路号])$/
/** 朝阳区 isn't in 朝阳, but 朝阳市双塔区 is. */
const IS_WITHIN = /^$|^[市州盟]|^\p{L}{2}/u

const provinces = PROVINCES.split(' ')

function provinceOf(place: string): string | undefined {
  const isIn = (town: string) => place.startsWith(town) && IS_WITHIN.test(place.slice(town.length))
  return TOWNS.find(([, ...towns]) => towns.some(isIn))?.[0]
}

/** 浙江丽水 and 杭州市西湖区 where provinces are offered: the one that it lies in, and what is left. */
export function splitArea(places: Place[], value: string): [string, string] | undefined {
  const place = plain(levelsOf(value).join(''))
  if (IS_NAMED_AFTER.test(place)) return undefined
  const named = provinces.find((province) => place.startsWith(province))
  const province = named ?? provinceOf(place)
  const parted = province && splitLevels(places, named ? place : `${province}${place}`)
  return parted && plain(parted[0]).startsWith(province) ? parted : undefined
}
