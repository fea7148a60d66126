const DIGITS = '零一二三四五六七八九'
const UNITS: { [unit: string]: number } = { 十: 10, 百: 100 }

/** 一百二十 is 120; without a unit each letter is a digit: 零四 is 04. */
function digitsOf(word: string): string {
  let [sum, digits] = [0, '']
  for (const letter of word.replaceAll('〇', '零').replaceAll('两', '二')) {
    const unit = UNITS[letter]
    sum += unit ? (Number(digits) || 1) * unit : 0
    digits = unit ? '' : digits + DIGITS.indexOf(letter)
  }
  return sum > 0 ? String(sum + Number(digits)) : digits
}

/** "三月二十五号" as "3月25号"; `before`: only numbers behind which this pattern stands. */
export const inDigits = (text: string, before = ''): string =>
  text.replaceAll(new RegExp(`[零〇一二两三四五六七八九十百]+(?=${before})`, 'g'), digitsOf)
