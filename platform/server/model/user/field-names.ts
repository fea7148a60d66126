import { captionOf } from '@/platform/server/profiles/form-captions'
import { isSamePlace, placesFor } from '@/platform/server/profiles/form-places'
import { withKin } from '@/web/model/applications/answers-beside'
import type { NameOf } from './spoken-fields'

/** As a form shows it; `options` are those of a closed list. */
export interface AskedField {
  name: string
  options?: readonly string[]
}

/** Whether a name holds a word: of GitHub, "Gi" is none. */
export function holdsWord(name: string, word: string): boolean {
  const at = word.length > 1 ? name.toLowerCase().indexOf(word.toLowerCase()) : -1
  const isTorn = (edge: string) => /^[a-z]{2}$/i.test(edge)
  const end = at + word.length
  return (
    at >= 0 &&
    !isTorn(name.slice(Math.max(0, at - 1), at + 1)) &&
    !isTorn(name.slice(end - 1, end + 1))
  )
}

/** "母亲的" and "联系电话" */
const OWNED = /^(父亲|母亲|.+?的)(.+)$/

/** "母亲电话" for "母亲联系电话", "湘潭大学的绩点" for one that is called so at length. */
export function isOwnedAlike(wanted: string, name: string): boolean {
  const [, owner, asked = ''] = OWNED.exec(wanted) ?? []
  const [, whose, caption = ''] = OWNED.exec(name) ?? []
  const isAlike = isSamePlace(asked, caption) || holdsWord(caption, asked)
  return owner !== undefined && owner === whose && isAlike
}

/** "想去的店" for 想去哪家门店, "教资" for 教师资格证 */
function isShortOf(name: string, word: string): boolean {
  let at = -1
  const letters = word.replaceAll('的', '').split('')
  return name[0] === letters[0] && letters.every((one) => (at = name.indexOf(one, at + 1)) >= 0)
}

/** "本科排名" for 本科成绩排名 */
function isShortFor(name: string, word: string): boolean {
  const isTwo = word.length === 2 && name.length > 3 && name[2] === word[1]
  return /^\p{Script=Han}+$/u.test(word) && (word.length > 3 || isTwo) && isShortOf(name, word)
}

/** "紧急联系人及电话" asks for 紧急联系人电话, too, and a 住址 is a 地址. */
export const plainName = (name: string) =>
  name
    .replace(/(?<=.)[及和与的](?=.)/, '')
    .replace('住址', '地址')
    .replace('名字', '姓名')
    .replace('为什么', '理由')
    .replace('爱好', '特长')
    .replace('驾照', '驾驶证')
    .replace(/^一周/, '每周')

export const isPartOf = (name: string, word: string): boolean =>
  holdsWord(plainName(name), plainName(word)) || isShortFor(name, word)

/** What is asked of several schools has a name for each, too: none is meant by a school alone. */
export const plainNames = (names: readonly string[]): string[] =>
  names.filter((name) => !names.some((one) => name !== one && name.endsWith(`的${one}`)))

/** On forms in general, or on the one that is meant. */
export function namedOn(names: readonly string[]): NameOf {
  const plain = plainNames(names)
  /** The same words are asked about for each part of a message. */
  const readBefore = new Map<string, ReturnType<NameOf>>()
  function read(label: string): ReturnType<NameOf> {
    const caption = captionOf(label)
    const isKnown = [caption, `期望${caption}`].some((one) => placesFor(one).length > 0)
    const own = withKin(caption)
    // "父亲" for 父亲姓名及工作单位
    const isPerson = names.some((name) => name.startsWith(`${own}姓名`))
    if (isKnown || isPerson || names.includes(own)) return 'own'
    // "专科的平均成绩"
    const [, asked] = /^.{1,12}?的(.{2,})$/.exec(own) ?? []
    if (asked && nameOf(asked)) return 'part'
    const isPart = (name: string) => isPartOf(name, own) || isOwnedAlike(own, name)
    return plain.some(isPart) ? 'part' : undefined
  }
  function nameOf(label: string): ReturnType<NameOf> {
    if (!readBefore.has(label)) readBefore.set(label, read(label))
    return readBefore.get(label)
  }
  return nameOf
}
