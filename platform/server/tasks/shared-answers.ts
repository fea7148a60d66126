import type { AskedField } from '@/platform/server/model/user/field-names'
import type { ServerParts } from '@/platform/server/parts'
import {
  type Fact,
  factIn,
  isSpare,
  likelyFact,
  sparesFor,
  withFact,
  withoutFact,
  withoutCondition,
} from '@/platform/server/profiles/facts'
import { placesFor } from '@/platform/server/profiles/form-places'
import { lastingAnswer } from '@/platform/server/profiles/lasting-answers'
import { describeProfiles } from '@/platform/server/profiles/rules'
import {
  askUserQuestionTool,
  type AskUserQuestion,
  formatQuestionAnswers,
  type QuestionAnswer,
  questionSubject,
} from '@/web/model/agents/question'
import { collectQuestionCards, type QuestionBatch } from '@/web/model/agents/question-cards'
import {
  answerWith,
  type KeptFact,
  keptFactsIn,
  takenBackIn,
} from '@/web/model/applications/kept-facts'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { StoredTask } from './kinds'
import { factsToldIn } from './told-facts'

type StoredProfile = ReturnType<ServerParts['store']['profiles']['own']>

type Profile = object | null

type FileKind = 'resume' | 'photo'

/** What an agent could know when its turn began. */
interface Known {
  profile: Profile
  files: Record<FileKind, number | null>
}

/** Files that applications ask for: how, and which they can be. */
const fileKinds = {
  resume: { name: '简历', asked: /上传.*简历/, file: /\.(pdf|docx?|txt)$/i, request: '上传简历' },
  photo: { name: '照片', asked: /上传.*照/, file: /\.(jpe?g|png)$/i, request: '上传证件照' },
}
const allKinds = ['resume', 'photo'] as const

const asksFor =
  (kind: FileKind) =>
  ({ status, attention }: StoredTask) =>
    status === 'IDLE' && fileKinds[kind].asked.test(attention?.action ?? '')

const factOf = (question: AskUserQuestion) =>
  question.keepAs ? { place: question.keepAs, name: questionSubject(question) } : null

/** What a profile has come to say to a question; where a list has refused the first answer, one that it offers. */
export function answerSince(question: AskUserQuestion, before: object, now: object): string {
  const fact = factOf(question)
  if (!fact) return ''
  const [was, is] = [factIn(before, fact), factIn(now, fact)]
  const value = is === was ? '' : is
  const labels = (question.options ?? []).map(({ label }) => label)
  if (!isSpare(fact.name) || labels.length === 0) {
    return !was && !is ? likelyFact(now, fact) : value
  }
  const known = sparesFor(before, fact.name)
  const spares = sparesFor(now, fact.name).filter((one) => !known.includes(one))
  const isOffered = (one: string) =>
    one !== '' && labels.some((label) => label.includes(one) || one.includes(label))
  return [value, ...spares].find(isOffered) ?? ''
}

/** What a user has answered to one form, for all the others that ask for it. */
export function createSharedAnswers({
  store,
  clock,
  tasks,
  agent,
  life,
  materials,
}: Pick<ServerParts, 'store' | 'clock' | 'tasks' | 'agent' | 'life' | 'materials'>) {
  const seen = new Map<string, Known>()
  const profileOf = ({ profileId }: StoredTask) => store.profiles.find(profileId ?? 0)
  /** The files that forms get with a profile. */
  function filesOf({ uid, profileId }: StoredTask): Known['files'] {
    const profile = describeProfiles({ store }, uid).find(({ id }) => id === profileId)
    const photo = store.materials
      .of(uid)
      .find(({ type, profileIds }) => type === 'photo' && profileIds.includes(profileId ?? 0))
    return { resume: profile?.activeResumeId ?? null, photo: photo?.id ?? null }
  }
  /** The desktop client takes answers to its applications itself. */
  const isOurs = ({ browserProvider }: StoredTask) => browserProvider !== 'desktop'
  const othersWith = ({ id: profileId, uid }: StoredProfile, taskId: string) =>
    store.tasks
      .of(uid)
      .filter((task) => task.id !== taskId && task.profileId === profileId && isOurs(task))

  /** Many may have waited for the same: they take their turns. */
  function goOnWith(task: StoredTask, text: string, told: string): void {
    const said = tasks.say(task, 'assistant', { type: 'text', text: told })
    if (!agent.worksOn(task)) {
      life.goOn(said, { text })
      return
    }
    const turnInput = { text, isUsers: true, approved: null, newFiles: [] }
    const queued = { status: 'QUEUED', queueReason: 'capacity', attention: null } as const
    life.enqueue(tasks.update(said, { ...queued, turnInput }))
  }

  /** `told` is what the agent says to it. */
  function goOn(
    task: StoredTask,
    { callId, questions }: QuestionBatch,
    known: Map<string, string>,
    told: string,
    isByOthers = false,
  ) {
    const answers = questions.map((question) => answerWith(question, known.get(question.id)!))
    const name = askUserQuestionTool
    const result = { type: 'tool_result', callId, name, isError: false } as const
    const given = { questionAnswers: answers, ...(isByOthers && { isByOthers }) }
    tasks.say(task, 'tool', { ...result, ...given })
    goOnWith(task, formatQuestionAnswers(questions, answers), told)
  }

  /** What is left to ask stays open. */
  function rewrite(
    task: StoredTask,
    { callId }: QuestionBatch,
    change: (questions: AskUserQuestion[]) => AskUserQuestion[],
  ) {
    const message = store.taskMessages
      .under(task.id)
      .findLast(({ content }) => content.type === 'tool_call' && content.callId === callId)
    if (message?.content.type !== 'tool_call') return
    const { questions } = message.content.arguments as { questions: AskUserQuestion[] }
    const content = { ...message.content, arguments: { questions: change(questions) } }
    tasks.put(task, { ...message, content })
  }

  /** Somebody else has the answers; the user sees them where something is left to ask. */
  function give(task: StoredTask, card: QuestionBatch, known: Map<string, string>, told: string) {
    if (known.size === card.questions.length) goOn(task, card, known, told, true)
    else if (known.size > 0) {
      rewrite(task, card, (questions) =>
        questions.map((question) => {
          const draft = known.get(question.id)
          return draft ? { ...question, draft } : question
        }),
      )
    }
  }

  /** `before` is what the profile said when the question was asked. */
  function answer(task: StoredTask, before: Profile): void {
    const now = profileOf(task)?.record
    const messages = store.taskMessages.under(task.id)
    const cards = collectQuestionCards(messages)
    const card = cards.findLast(({ state }) => state === 'open')
    if (task.status !== 'IDLE' || !card || !now || now === before) return
    // What has been answered once and is asked again takes another answer.
    const earlier = cards.filter((one) => one.answers).flatMap((one) => one.questions)
    const isAgain = ({ question }: AskUserQuestion) =>
      earlier.some((one) => one.question === question)
    const known = new Map(
      card.questions.flatMap((question) => {
        if (isAgain(question)) return []
        const value = answerSince(question, before ?? {}, now)
        return value ? [[question.id, value] as const] : []
      }),
    )
    const isKnown = ({ id }: AskUserQuestion) => known.has(id)
    const isSaid = (question: AskUserQuestion) => factIn(now, factOf(question)!) !== ''
    const namesOf = (some: AskUserQuestion[]) =>
      some.map((one) => `「${questionSubject(one)}」`).join('')
    const found = card.questions.filter(isKnown)
    const [said, likely] = [found.filter(isSaid), found.filter((one) => !isSaid(one))]
    const told = [
      said.length > 0 && `${namesOf(said)}你刚刚答过，我直接填写。`,
      likely.length > 0 && `${namesOf(likely)}我按你刚刚答的相近内容填写，请在确认卡片上核对。`,
    ]
      .filter(Boolean)
      .join('')
    if (known.size === card.questions.length) goOn(task, card, known, told)
    // The agent reads the rest in the profile.
    else if (known.size > 0) rewrite(task, card, (asked) => asked.filter((one) => !isKnown(one)))
  }

  /** The profile's own word for what was asked counts: an agent may have named another place. */
  function placed<Kept extends Fact>(fact: Kept): Kept {
    const place = isSpare(fact.name)
      ? undefined
      : placesFor(fact.name).find((one) => one.includes('.'))
    return place ? { ...fact, place } : fact
  }

  /** Answers the profile with them; `taskId` is the application that has asked. */
  function keepFacts(
    profile: StoredProfile,
    taskId: string,
    facts: readonly (Fact & KeptFact)[],
  ): ProfileRecord {
    const before = profile.record
    const record = facts.map(placed).reduce<ProfileRecord | null>((known, fact) => {
      const value = lastingAnswer(fact, fact.value, clock.now(), known)
      return known && fact.isTakenBack
        ? withoutFact(known, fact, value)
        : withFact(known, fact, value)
    }, before)!
    store.profiles.change(profile, { record })
    for (const other of othersWith(profile, taskId)) answer(other, before)
    return record
  }

  /** What its user is to be told: an answer has taken the place of something else. */
  function replacedIn(
    { name: profileName, record: now }: StoredProfile,
    before: ProfileRecord | null,
    facts: readonly KeptFact[],
  ): string {
    const told = facts.flatMap((fact) => {
      const [was, is] = [before, now].map((one) => factIn(one ?? {}, placed(fact)))
      return was && is && was !== is && !isSpare(fact.name)
        ? [`「${fact.name}」从「${was}」换成了「${is}」`]
        : []
    })
    return told.length > 0 ? `档案「${profileName}」里的${told.join('，')}，以后的申请也用它。` : ''
  }

  /** Keeps answers, and says what has given way to them. */
  function keepAnswers(profile: StoredProfile, taskId: string, facts: readonly KeptFact[]): string {
    const before = profile.record
    keepFacts(profile, taskId, facts)
    return replacedIn(store.profiles.own(profile.uid, profile.id), before, facts)
  }

  /** Answers what its user is to be told of it, if anything is kept. */
  function keepToldIn(
    profile: StoredProfile,
    taskId: string,
    text: string,
    before: string,
    fields: readonly AskedField[] = [],
  ): string {
    const facts = factsToldIn(text, profile.record ?? {}, clock.now(), fields, before)
    if (facts.length === 0) return ''
    keepFacts(profile, taskId, facts)
    const told = facts.map(
      ({ name, was }) => `「${withoutCondition(name)}」${was && `（原来是「${was}」）`}`,
    )
    return `${told.join('、')}已存进档案「${profile.name}」，以后的申请也用它。`
  }

  const takeFile = (kind: FileKind) => (task: StoredTask) => {
    const { name, request } = fileKinds[kind]
    goOnWith(task, request, `档案里已经有你刚发来的${name}，我直接上传。`)
  }

  tasks.onUpdate(({ id, status }) => {
    const task = store.tasks.find(id)
    const before = seen.get(id)
    if (!task || !isOurs(task)) seen.delete(id)
    else if (status === 'RUNNING') {
      const profile = profileOf(task)?.record ?? null
      if (!before) seen.set(id, { profile, files: filesOf(task) })
    } else if (before) {
      seen.delete(id)
      const now = filesOf(task)
      const given = allKinds.find((kind) => asksFor(kind)(task) && !before.files[kind] && now[kind])
      if (given) takeFile(given)(task)
      else answer(task, before.profile)
    }
  })

  return {
    give,
    keepFacts,
    keepAnswers,
    /** Keeps what the user wants kept of their answers, and goes on wherever that was asked, too. */
    keep(task: StoredTask, questions: readonly AskUserQuestion[], answers: QuestionAnswer[]): void {
      const profile = profileOf(task)
      const facts = keptFactsIn(questions, answers)
      const told = profile && facts.length > 0 && keepAnswers(profile, task.id, facts)
      if (told) tasks.say(task, 'assistant', { type: 'text', text: told })
    },
    /** What was no answer after all is no fact either. */
    takeBack(
      task: StoredTask,
      questions: readonly AskUserQuestion[],
      answers: QuestionAnswer[],
    ): void {
      const profile = profileOf(task)
      if (profile?.record) keepFacts(profile, task.id, takenBackIn(questions, answers))
    },
    keepToldIn,
    /** What was told to one application serves the others, too. */
    keepTold(task: StoredTask, text: string): void {
      const profile = profileOf(task)
      const fields = agent.fieldsOf(task.id).map(({ field }) => field)
      const said = store.taskMessages
        .under(task.id)
        .flatMap(({ role, content }) =>
          role === 'user' && content.type === 'text' ? content.text : [],
        )
      const told = profile && keepToldIn(profile, task.id, text, said.at(-2) ?? '', fields)
      if (told) tasks.say(task, 'assistant', { type: 'text', text: told })
    },
    /** A file that an application has asked for is its profile's from then on, where that has none. */
    keepFile(task: StoredTask, attachmentIds: readonly number[]): void {
      const profile = profileOf(task)
      const kind = allKinds.find((one) => asksFor(one)(task))
      const sent = attachmentIds.flatMap((id) => store.materials.find(id) ?? [])
      const file = kind && sent.find(({ name }) => fileKinds[kind].file.test(name))
      if (!profile || !file || filesOf(task)[kind]) return
      const kept = store.materials.change(file, { type: kind })
      materials.link(kept, [...kept.profileIds, profile.id])
      if (kind === 'resume') materials.parse(kept)
      const text = `「${file.name}」已存进档案「${profile.name}」，以后的申请也用它。`
      tasks.say(task, 'assistant', { type: 'text', text })
      othersWith(profile, task.id).filter(asksFor(kind)).forEach(takeFile(kind))
    },
  }
}
export type SharedAnswers = ReturnType<typeof createSharedAnswers>
