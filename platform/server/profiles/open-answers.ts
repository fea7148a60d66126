/** Leaves it to whoever asks. */
export const ANY =
  /^(不限|随便|任意|无所谓|看你们?|你定|哪.{0,3}[都均](可以?|行)|[都均](可以?|行))[的吧啦了]?(?:[，,。].*)?$/

/** Comes on any day, which is another one by the next form. */
export const ANYTIME =
  /^(随时|马上|立[即刻]|(什么时候|哪天|几号)[都均](可以?|行))(都?可以?|都?行|能)?(来|到岗|入职|上班)?[的吧啦了]?$/

export const AFTER_SCHOOL = /^毕业(之|以)?后/

export const isLeftOpen = (answer: string): boolean => ANY.test(answer) || ANYTIME.test(answer)
