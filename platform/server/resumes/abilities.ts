import { honor, readHonor } from './honors'
import { isAward, itemsOf } from './lists'
import { isCertificate, isTest, readTest } from './tests-taken'
import type { TextLine } from './text-line'

const TONGUE_NAMES =
  '英语|日语|韩语|法语|德语|西班牙语|俄语|葡萄牙语|意大利语|阿拉伯语|泰语|越南语|普通话|粤语|闽南语|english|mandarin|chinese|cantonese|japanese|korean|french|german|spanish|russian|italian|portuguese|arabic'
const TONGUES = new RegExp(TONGUE_NAMES, 'i')
const TONGUE = new RegExp(
  String.raw`^(${TONGUE_NAMES})(?!\s*(?:专业)?[四六八AB]级|专[四八]|\s?\d|教|翻译|水平测试|[一二三][级甲乙])\s*[:：]?\s*[（(]?([^）)]*)`,
  'i',
)

const isTongue = (item: string) => isTest(item) || TONGUES.test(item)
const isPaper = (item: string) => isTest(item) || isCertificate(item)

/** "英语（流利）" and "Japanese (N2)" name a tongue and how well it is known. */
const tonguesIn = (items: string[]) =>
  items.flatMap((item) => {
    const [, language, rest = ''] = TONGUE.exec(item.replace(/^第[二三]外语[:：]?\s*/, '')) ?? []
    return language ? [{ language, proficiency: rest.trim() }] : []
  })

/** "2024.06 会计从业资格证" */
const withoutDate = (item: string) => item.replace(/^(?:19|20)\d{2}\s*[./年-]\s*\d{1,2}月?\s+/, '')

/** Skills, tests, certificates and awards stand under each other's headings. */
export function readAbilities(
  lines: { skills: TextLine[]; certificates: TextLine[] },
  awards: ReturnType<typeof honor>[],
) {
  const skills = itemsOf(lines.skills)
  const certified = itemsOf(lines.certificates)
  const papers = [
    ...certified.filter((item) => !isAward(item)),
    ...awards.map(({ honor_name }) => honor_name).filter(isPaper),
  ].map(withoutDate)
  const languages = [...skills, ...papers].filter(isTongue)
  const others = skills.filter((item) => !isTongue(item))
  return {
    honors: [
      ...awards.filter(({ honor_name }) => !isPaper(honor_name)),
      ...certified.filter(isAward).map(readHonor),
    ],
    skills: {
      languages,
      computer_skills: others.filter((item) => !isCertificate(item)),
      other_skills: [...others.filter(isCertificate), ...papers.filter((item) => !isTongue(item))],
    },
    standardized_tests: languages
      .flatMap((item) => item.split(/[,，、;；]/))
      .filter(isTest)
      .map(readTest),
    language_proficiency: tonguesIn([...skills, ...certified]),
  }
}
