import type { ScriptReply } from '@/platform/server/model/chat-request'
import {
  leaveAnswered,
  leaveGivenUp,
  leaveLost,
  leaveRefused,
  leaveUnanswered,
  succeeded,
} from './answered'
import { awaitReading, confirm, pressOwn, resolved } from './approval'
import { tickCertificates } from './certificates'
import { confirmRemoval, keepOpenEntry, mendEntries, removeAsked } from './entry-mending'
import { addEntry, addKnown, fill, keepEntry, lookForAnswer } from './filling'
import {
  answerToUser,
  awaitForm,
  backToOpening,
  goBack,
  leaveList,
  leavePress,
  nextPage,
  nextPart,
  openAnew,
  openFields,
  openForm,
  openWithin,
  toStart,
  tryWays,
} from './form-steps'
import { askForCode, logInByCode, login } from './login'
import { askForMissing } from './missing-answers'
import { keepParts, openPart } from './parts'
import { promise } from './promises'
import { askWhoChanged, consent, leaveDeclined } from './questions'
import { askForCorrection, declare, handOver, leaveUnclear, submit } from './sending'
import { upload, uploadKnown } from './uploads'
import { type Work } from './work'

/** Answers the next step, or nothing where it has none to take. */
type Move = (work: Work) => ScriptReply | false | '' | undefined

/**
 * All that an application's agent may do next. After each step the phases are asked anew, from the first to the last,
 * and so are the moves of each: the first that answers is what happens. A new move stands in the phase that
 * it belongs to, behind those that have to come before it.
 */
export const phases = {
  /** What the site has answered to the last press: as long as that is open, nothing else is done. */
  answered: [
    pressOwn,
    leavePress,
    openAnew,
    succeeded,
    leaveLost,
    leaveAnswered,
    leaveRefused,
    leaveUnanswered,
    leaveGivenUp,
  ],
  /** Whoever isn't let in yet sees no form. */
  atTheDoor: [logInByCode, login],
  /** What the user has approved goes its way. */
  approved: [leaveUnclear, promise, submit, handOver],
  /** What lies over the form, or before it. */
  toTheForm: [consent, leaveDeclined, leaveList, openForm, toStart],
  /** What is known goes into the form, and what its user doesn't want there out of it. */
  fillingIn: [
    confirmRemoval,
    lookForAnswer,
    fill,
    tickCertificates,
    uploadKnown,
    removeAsked,
    mendEntries,
    addEntry,
    addKnown,
    openPart,
  ],
  /** What nobody knows is asked; a page is left only when nothing is open there. */
  asking: [goBack, answerToUser, askForCorrection, askForMissing],
  /** Open entries are kept, files and codes come last, and then the form goes on. */
  finishing: [
    keepOpenEntry,
    keepEntry,
    askWhoChanged,
    upload,
    declare,
    keepParts,
    (work: Work) => askForCode(work),
    nextPart,
    nextPage,
  ],
  /** The whole form goes before its user. */
  showing: [resolved, awaitReading, confirm],
  /** There was no form: it may be late, or behind another way. */
  lookingForIt: [openFields, awaitForm, openWithin, tryWays, backToOpening],
} satisfies Record<string, Move[]>
