import { popularCities } from '@/web/model/jobs/job-choices'
import { provinceOfCity } from './employers'

// Cities without jobs of their own in the catalogue, with those that people go to instead.
const provinces: Readonly<Record<string, string>> = {
  ...provinceOfCity,
  ...Object.fromEntries(
    `济南 烟台 潍坊 临沂:山东;东莞 佛山 珠海 惠州 中山 汕头:广东;福州 泉州 漳州:福建;常州 南通 徐州 扬州 昆山:江苏;
温州 绍兴 嘉兴 金华 义乌 台州:浙江;洛阳 开封:河南;绵阳:四川;株洲 湘潭:湖南;芜湖 蚌埠:安徽;宜昌 襄阳:湖北;咸阳 宝鸡:陕西`
      .replaceAll('\n', '')
      .split(';')
      .flatMap((row) => {
        const [cities = '', province = ''] = row.split(':')
        return cities.split(' ').map((city) => [city, province])
      }),
  ),
}
const regions: Readonly<Record<string, string>> = {
  江浙沪: '江苏,浙江,上海',
  长三角: '江苏,浙江,上海,安徽',
  珠三角: '广东',
  大湾区: '广东,香港',
  川渝: '四川,重庆',
  京津冀: '北京,天津',
  帝都: '北京',
  魔都: '上海',
  一线: '北京,上海,广东',
}
const places = [...new Set([...Object.keys(provinces), ...popularCities])]
const citiesOf = (province: string) =>
  Object.keys(provinceOfCity).filter((city) => provinceOfCity[city] === province)

export interface WishedPlaces {
  cities: ReadonlySet<string>
  /** Around them: the next best. */
  around: ReadonlySet<string>
}

/** Where somebody wants to work: cities chosen, or named in what they wrote. */
export function placesIn(listed: readonly string[], text: string, home = ''): WishedPlaces {
  const chosen = listed.filter((one) => !/全国|不限|随便|都行|都可/.test(one))
  const wanted = text.replace(/(不想?去|不要去?|除了)[^，,。；;]*/g, '')
  const asked = /离家近|老家|家乡|回家/.test(wanted) ? `${wanted} ${home}` : wanted
  const named =
    chosen.length > 0
      ? chosen.map((city) => city.replace(/市$/, ''))
      : places.filter((city) => asked.includes(city))
  const wide = Object.keys(regions).flatMap((one) =>
    asked.includes(one) ? regions[one]!.split(',') : [],
  )
  const whole = Object.values(provinceOfCity).filter(
    (one) => asked.includes(one) || named.includes(one),
  )
  const cities = new Set([...named, ...[...wide, ...whole].flatMap(citiesOf)])
  const around = new Set([...cities].flatMap((city) => citiesOf(provinces[city] ?? '')))
  return { cities, around }
}
