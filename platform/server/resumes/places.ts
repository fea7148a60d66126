import { PROVINCES, TOWNS } from '@/web/model/towns'

/** Towns and provinces, as they stand beside a name, an employer or a wish. */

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
