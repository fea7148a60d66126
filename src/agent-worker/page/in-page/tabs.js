import { textOf } from './controls.js'
import { upFrom } from './drawn.js'
import { elements } from './references.js'

/** The outermost element that says nothing else, and stands in a row of others. */
function itemOf(element) {
  const said = textOf(element)
  const around = [...upFrom(element)].slice(0, 4)
  const end = around.findIndex((at) => textOf(at) !== said)
  return around.at((end < 0 ? around.length : end) - 1) ?? element
}

const LOOK = ['color', 'backgroundColor', 'fontWeight', 'borderBottomColor']
const lookOf = (item) => {
  const style = getComputedStyle(item)
  return [item.className, item.ariaSelected, ...LOOK.map((name) => style[name])].join()
}

/** All but the one that is marked; where nothing tells it, none of them is a tab. */
function othersIn(row) {
  const looks = row.map(({ item }) => lookOf(item))
  const isAlone = (one) => looks.indexOf(one) === looks.lastIndexOf(one)
  const marked = looks.findIndex(isAlone)
  const isClear = row.length === 2 ? isAlone(looks[0]) : new Set(looks).size === 2 && marked >= 0
  return isClear ? row.filter((_, at) => row.length === 2 || at !== marked) : []
}

/**
 * Kinds of posts beside the posts, first letters above the towns: one of a row is marked before anything is
 * chosen, and others stand behind that row. Answers which of them would show other options.
 */
export function tabsAmong(refs) {
  const rows = new Map()
  for (const ref of refs) {
    const element = elements.get(Number(ref))?.deref()
    if (!element?.isConnected) continue
    const item = itemOf(element)
    const around = item.parentElement
    rows.set(around, [...(rows.get(around) ?? []), { ref, item }])
  }
  const all = [...rows.values()].filter((row) => row.length > 1)
  return all
    .slice(0, -1)
    .flatMap(othersIn)
    .map(({ ref }) => ref)
}
