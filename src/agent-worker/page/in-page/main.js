/**
 * Reads a page as a person sees it, finds where a person would click, and does to its fields from
 * within what a key or a click would be the wrong tool for. It runs in an isolated world, beside the
 * page's own scripts; whatever else is done to the page comes as input.
 */
import { blanksFrom } from './blanks.js'
import { leadOn, openersOf } from './branches.js'
import { chooserBeside, openerIn, searcherBeside } from './buttons.js'
import { control } from './control.js'
import { everyRoot, listen, sealed, unseal } from './drawn.js'
import { endlessBeside } from './endless.js'
import {
  choose,
  clear,
  dictate,
  enter,
  isEntered,
  leaveInFrame,
  selectAll,
  setNative,
  write,
} from './fields.js'
import { noteFilled } from './holding.js'
import { emptySpot, leave, tapShift, veilSpot } from './leaving.js'
import {
  beginScan,
  rowsOnWheels,
  scan,
  scrollAround,
  showInList,
  standAlone,
  towards,
  turnFor,
  twinWheels,
} from './lists.js'
import { look } from './look.js'
import { optionsOf } from './names.js'
import {
  countOf,
  describe,
  inPlaceOf,
  leaveOpen,
  mark,
  news,
  shownFor,
  staysOpen,
  toldBy,
} from './news.js'
import { otherBeside, otherIn, ownFieldOf } from './others.js'
import { aim, scroll, whatCovers } from './places.js'
import { pressInRow } from './pressing.js'
import { fileFields, find, isLastStar, readPage, starOf } from './reading.js'
import { numberOf } from './references.js'
import { beginFilling, beginPressing, outcomesOf, saidOver } from './refusals.js'
import { restsFor } from './rest.js'
import { partsFor } from './rooms.js'
import {
  atPlace,
  calledSo,
  datePartsFrom,
  listAfter,
  namesBeside,
  othersOn,
  pillsBeside,
} from './rows.js'
import {
  deselect,
  endsOf,
  focus,
  knobsOf,
  noteScale,
  onScale,
  setRange,
  showScale,
  standOf,
  stepsOf,
} from './scales.js'
import { segmentsOf } from './segments.js'
import { chooserInRow, rowSaying } from './tables.js'
import { tabsAmong } from './tabs.js'
import { noteWords } from './tags.js'
import { moversOf, nextMove } from './transfers.js'
import { uploaderFor } from './uploads.js'
import { isDrawnOn, isMarked, isTicked, noteLook, tickBoxOf } from './values.js'

export default {
  find,
  read: readPage,
  fileFields,
  uploaderFor: (ref) => uploaderFor(find(ref)),
  control,
  restsFor,

  roots: () => everyRoot(document),
  listen,
  sealed,
  unseal,

  aim,
  pressInRow,
  scroll,
  whatCovers,
  emptySpot,
  veilSpot,
  leave,
  tapShift,

  mark,
  leaveOpen,
  staysOpen,
  news,
  openerIn,
  chooserBeside,
  searcherBeside,
  all: () => look().map(describe),
  shownFor,
  countOf,
  toldBy,
  beginFilling,
  beginPressing,
  saidOver,
  noteFilled,
  noteWords,
  outcomesOf,
  typedIn: (ref) => find(ref).value ?? '',
  inPlaceOf,
  noteLook: (ref) => noteLook(find(ref)),
  isDrawnOn: (ref) => isDrawnOn(find(ref)),
  isMarked: (ref) => isMarked(find(ref)),
  isTicked: (ref) => isTicked(find(ref)),
  tickBoxOf: (ref) => String(numberOf(tickBoxOf(find(ref)))),

  enter,
  isEntered,
  clear,
  leaveInFrame,
  write,
  dictate,
  selectAll,
  setNative,
  choose,
  deselect,
  focus,

  endsOf,
  knobsOf,
  noteScale,
  onScale,
  setRange,
  showScale,
  standOf,
  stepsOf,
  turnFor,
  leadOn,
  chooserInRow,
  rowSaying,
  rowsOnWheels,
  starOf,
  isLastStar,
  scrollAround,
  showInList,
  standAlone,
  tabsAmong,
  towards,
  twinWheels,
  openersOf,
  beginScan,
  scan,
  listAfter,
  datePartsFrom,
  atPlace,
  blanksFrom,
  partsFor: (ref, digits) =>
    partsFor(find(ref), digits).map(({ one, text }) => ({ ref: String(numberOf(one)), text })),
  calledSo,
  namesBeside,
  othersOn,
  pillsBeside,
  endlessBeside,
  otherBeside,
  otherIn,
  ownFieldOf,
  moversOf: (ref, isBack) => moversOf(find(ref), isBack),
  nextMove: (ref, wanted) => nextMove(find(ref), wanted),
  segmentsOf: (ref) => segmentsOf(find(ref)),
  optionsOf: (ref) => optionsOf(find(ref)) ?? [],
}
