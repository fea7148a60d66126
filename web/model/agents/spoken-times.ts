import { beijingDay, beijingMidnight } from '@/web/model/beijing-day'

const DAY = 24 * 60 * 60_000
const HOUR = 60 * 60_000
const NUMBERS = '零一二三四五六七八九十'
const WEEKDAYS = [['日', '天'], ['一'], ['二'], ['三'], ['四'], ['五'], ['六']]
const NEAR = ['今天', '明天', '后天', '大后天']

function inChinese(hour: number): string {
  if (hour <= 10) return hour === 2 ? '两' : NUMBERS[hour]!
  const tens = hour < 20 ? '十' : '二十'
  return tens + (hour % 10 === 0 ? '' : NUMBERS[hour % 10])
}

/** How people name the day and the hour of a moment: 周三, 6号, 明天; 四点, 16:00. */
export function spokenTimes(at: Date, now: number): { day: string[]; hour: string[] } {
  const date = beijingDay(at.getTime())
  const midnight = beijingMidnight(date)
  const [, month, day] = date.split('-').map(Number)
  const away = (midnight - beijingMidnight(beijingDay(now))) / DAY
  const weekday = WEEKDAYS[new Date(date).getUTCDay()]!
  const hour = Math.floor((at.getTime() - midnight) / HOUR)
  const minute = String(Math.round((at.getTime() - midnight) / 60_000) % 60).padStart(2, '0')
  const hours = [...new Set([hour, hour % 12 || 12])]
  return {
    day: [
      `${month}月${day}`,
      `${month}.${day}`,
      `${month}/${day}`,
      `${day}号`,
      `${day}日`,
      ...weekday.flatMap((name) => [`周${name}`, `星期${name}`, `礼拜${name}`]),
      ...(NEAR[away] ? [NEAR[away]] : []),
    ],
    hour: hours.flatMap((one) => [
      `${one}点`,
      `${inChinese(one)}点`,
      `${one}:${minute}`,
      `${one}：${minute}`,
    ]),
  }
}

/** Whether somebody speaks of some day, whichever it be. */
export const namesDay = (text: string): boolean =>
  /(周|星期|礼拜)[一二三四五六日天]|[今明后]天|\d\s*[号日月/]/.test(text)

const units: [minutes: number, names: string[]][] = [
  [7 * 24 * 60, ['周', '个星期', '个礼拜']],
  [24 * 60, ['天']],
  [60, ['小时', '个小时', '个钟']],
  [1, ['分钟']],
]

/** How people name a length, or how much later something is: 一小时, 半小时, 两天, 30 分钟. */
export function spokenLength(minutes = 0): string[] {
  const whole = units.flatMap(([unit, names]) => {
    const count = minutes / unit
    if (!Number.isInteger(count) || count === 0) return []
    const counts = [String(count), ...(count < 100 ? [inChinese(count)] : [])]
    return names.flatMap((name) => counts.map((one) => one + name))
  })
  return minutes % 60 === 30 && minutes < 60 ? [...whole, '半小时', '半个小时'] : whole
}
