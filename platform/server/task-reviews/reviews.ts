import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import type { Photo } from '@/platform/server/task-browsers/photograph'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { hasEnded } from '@/platform/server/tasks/tasks'
import { collectQuestionCards, type QuestionBatch } from '@/web/model/agents/question-cards'
import { taskPushes } from '@/web/model/calls/tasks'
import type { ReviewRound } from '@/web/model/reviews/review'
import { validateReviewAnswers } from '@/web/model/reviews/review-answers'
import type { ReviewAnswers } from '@/web/model/reviews/review-field'
import type { StoredReview } from './kinds'
import { answersIn, answersTo, HELPED, questionsFor } from './questions'
import { createReviewFiles } from './review-files'
import type { ShareLinks } from './share-links'

const TAKEN_AFTER_MS = 2000
const CHANGED = '资料已有更新，请核对最新内容后重新提交'
const NO_FIELD = '没有这一项资料'
const OUTDATED = '核对的资料已有更新，请刷新后重新确认'
/** While the agent goes on, another version is on its way. */
const ON_ITS_WAY = 'AI 还在继续处理这份申请，请等新一版材料出来后再核对'

/** What was typed into a round that ended before anybody had submitted it. */
function draftsFor(fields: ReviewRound['fields'], last: ReviewRound | undefined): ReviewAnswers {
  const typed = last?.submittedAt ? [] : (last?.fields ?? [])
  return Object.fromEntries(
    fields.flatMap(({ id, label, kind }) => {
      const before = typed.find((field) => field.label === label && field.kind === kind)
      const answer = before && last?.answers[before.id]
      return answer ? [[id, answer]] : []
    }),
  )
}

/** The parts of an application in which others help: rounds of questions and what was filled in. */
export function createReviews(
  {
    store,
    clock,
    later,
    events,
    tasks,
    agent,
    life,
    answers: shared,
    log,
  }: Pick<
    ServerParts,
    'store' | 'clock' | 'later' | 'events' | 'tasks' | 'agent' | 'life' | 'answers' | 'log'
  >,
  links: ShareLinks,
) {
  const { reviews, reviewAssets } = store
  const files = createReviewFiles({ store, clock, agent })
  const now = () => new Date(clock.now()).toISOString()
  /** Kept from its first change on. */
  const own = ({ uid, id }: StoredTask): StoredReview =>
    reviews.find(id) ?? { id, uid, revision: 0, rounds: [], materials: [], capturedStop: '' }

  const change = (review: StoredReview, changes: Partial<StoredReview>): StoredReview =>
    reviews.put({ ...review, ...changes, revision: review.revision + 1 })
  const changeRound = (review: StoredReview, id: string, changes: Partial<ReviewRound>) =>
    change(review, {
      rounds: review.rounds.map((round) => (round.id === id ? { ...round, ...changes } : round)),
    })
  /** The owner hears of what others have done. */
  function tell(task: StoredTask, message: string): void {
    tasks.update(task, { reviewUnreadAt: new Date(clock.now()) })
    events.push(task.uid, taskPushes.reviewUpdate, { taskId: task.id, message }, task.id)
  }

  function addMaterial(
    task: StoredTask,
    { id: capturedStop, reason }: Stop,
    photos: readonly Photo[],
  ): StoredReview {
    const review = own(task)
    const version = review.materials.length + 1
    const material = files.gather(task, { version, reason }, photos)
    return change(review, {
      capturedStop,
      materials: [...review.materials, material],
      rounds: review.rounds.map((round) =>
        round.delivery === 'delivered' && round.resultMaterialVersion === null
          ? { ...round, resultMaterialVersion: version }
          : round,
      ),
    })
  }

  function openRound(
    task: StoredTask,
    review: StoredReview,
    questions = openCard(task)?.questions ?? [],
  ): void {
    const fields = questionsFor(agent.fieldsOf(task.id), review.rounds, questions)
    if (fields.length === 0) return
    const number = review.rounds.length + 1
    const round: ReviewRound = {
      id: crypto.randomUUID(),
      number,
      title: '官网表单里还缺的内容',
      fields,
      answers: draftsFor(fields, review.rounds.at(-1)),
      state: 'open',
      createdAt: now(),
      submittedAt: null,
      delivery: null,
      deliveredAt: null,
      materialVersion: review.materials.length,
      resultMaterialVersion: null,
    }
    change(review, { rounds: [...review.rounds, round] })
  }

  const openCard = ({ id }: StoredTask) =>
    collectQuestionCards(store.taskMessages.under(id)).findLast(({ state }) => state === 'open')

  /** Where the agent waits with a form in front of it; logins are nobody else's business. */
  function stopOf(task: StoredTask) {
    const { id, status, attention, submissionConfirmation } = task
    if (status !== 'IDLE') return null
    if (submissionConfirmation?.status === 'pending') {
      return { id: submissionConfirmation.id, reason: 'final' } as const
    }
    const card = openCard(task)
    if (card) return { id: card.callId, reason: 'blocked' } as const
    return attention && agent.fieldsOf(id).length > 0
      ? ({ id: attention.id, reason: 'blocked' } as const)
      : null
  }

  type Stop = NonNullable<ReturnType<typeof stopOf>>

  async function capture(task: StoredTask, stop: Stop): Promise<void> {
    const photos = await agent.photograph(task)
    const current = store.tasks.find(task.id)
    if (!current || stopOf(current)?.id !== stop.id) return
    store.together(() => {
      const review = addMaterial(current, stop, photos)
      openRound(current, review)
    })
  }

  const beingCaptured = new Set<string>()
  /** Shows helpers how far the form is, and asks them for what it still lacks. */
  function look(task: StoredTask): void {
    const stop = links.isShared(task.id) ? stopOf(task) : null
    if (!stop || beingCaptured.has(stop.id)) return
    if (own(task).capturedStop === stop.id) return
    beingCaptured.add(stop.id)
    capture(task, stop)
      .catch((error) => log(`The form of task ${task.id} was not captured: ${String(error)}`))
      .finally(() => beingCaptured.delete(stop.id))
  }

  /** The agent has gone on. A round that nobody has submitted ends without an answer. */
  function closeRounds(task: StoredTask): void {
    const review = reviews.find(task.id)
    if (!review?.rounds.some(({ delivery }) => delivery !== 'delivered')) return
    const taken = { state: 'submitted', delivery: 'delivered', deliveredAt: now() } as const
    change(review, {
      rounds: review.rounds.map((round) =>
        round.delivery === 'delivered' ? round : { ...round, ...taken },
      ),
    })
  }

  tasks.onUpdate((task) => {
    if (task.status === 'RUNNING') store.together(() => closeRounds(task))
    else look(task)
  })

  /** What one helper doesn't know another may: the rest is asked in a round of its own. */
  function giveTo(task: StoredTask, card: QuestionBatch, text: string): void {
    const { rounds, materials } = own(task)
    const sinceAsked = rounds.filter(
      ({ submittedAt, materialVersion }) => submittedAt && materialVersion === materials.length,
    )
    const known = new Map(sinceAsked.flatMap((one) => [...answersTo(card.questions, one)]))
    shared.give(task, card, known, text)
    const open = card.questions.filter(({ id }) => !known.has(id))
    if (known.size > 0 && open.length > 0) openRound(task, own(task), open)
  }

  const planTaking = later.deed('review.take', (id) => {
    const task = store.tasks.find(id)
    const review = reviews.find(id)
    const round = review?.rounds.find(({ delivery }) => delivery === 'pending')
    if (!task || !review || !round || hasEnded(task)) return
    const answers = answersIn(round)
    const stop = stopOf(task)
    const card = openCard(task)
    // Without an answer the form stays as it was captured, and a question open.
    const isUnchanged = answers === '' && (stop?.reason === 'final' || card !== undefined)
    const resultMaterialVersion = isUnchanged ? review.materials.length : null
    const taken = { delivery: 'delivered', deliveredAt: now(), resultMaterialVersion } as const
    changeRound(review, round.id, taken)
    if (isUnchanged) return
    const text = `收到分享页补充的资料（第 ${round.number} 轮），我接着填写。`
    if (card) giveTo(task, card, text)
    else {
      tasks.say(task, 'assistant', { type: 'text', text })
      if (stop) life.goOn(task, { text: `${HELPED}\n${answers}` })
    }
  })

  function findOpen(task: StoredTask, roundId: string): [StoredReview, ReviewRound] {
    if (hasEnded(task)) throw new Refusal(409, '任务已经结束，不能再修改资料')
    const review = own(task)
    const round = review.rounds.find(({ id }) => id === roundId)
    if (round?.state !== 'open') throw new Refusal(409, '本轮已结束')
    return [review, round]
  }

  return {
    own,
    look,
    file(task: StoredTask, assetId: string) {
      const asset = reviewAssets.find(assetId)
      const bytes = asset?.taskId === task.id ? store.files.read(asset.file) : undefined
      if (!asset || !bytes) throw new Refusal(404, '文件不存在或已删除')
      return { ...asset, bytes }
    },

    save(task: StoredTask, roundId: string, answers: ReviewAnswers): StoredReview {
      const [review, round] = findOpen(task, roundId)
      // One kept by mistake would stand in the way of every later submission.
      const isKnown = (key: string) => round.fields.some(({ id }) => id === key)
      if (!Object.keys(answers).every(isKnown)) throw new Refusal(422, NO_FIELD)
      return changeRound(review, round.id, { answers: { ...round.answers, ...answers } })
    },
    submit(task: StoredTask, roundId: string, revision: number): void {
      const [review, round] = findOpen(task, roundId)
      if (review.revision !== revision) throw new Refusal(409, CHANGED)
      const [failure] = validateReviewAnswers(round.fields, round.answers)
      if (failure) throw new Refusal(422, failure)
      changeRound(review, round.id, {
        state: 'submitted',
        submittedAt: now(),
        delivery: 'pending',
      })
      planTaking(TAKEN_AFTER_MS, task)
      tell(task, `第 ${round.number} 轮补充资料已提交`)
    },
    upload(
      task: StoredTask,
      {
        roundId,
        fieldId,
        name,
        mime,
        data,
      }: Record<'roundId' | 'fieldId' | 'name' | 'mime' | 'data', string>,
    ) {
      const [, round] = findOpen(task, roundId)
      if (!round.fields.some(({ id }) => id === fieldId)) throw new Refusal(422, NO_FIELD)
      const bytes = Buffer.from(data, 'base64')
      if (bytes.length === 0) throw new Refusal(422, '文件不能为空')
      if (bytes.length > 20 * 1024 * 1024) throw new Refusal(413, '文件不能超过 20 MB')
      return { assetId: files.keep(task, name, mime, bytes).id, name }
    },
    confirm(task: StoredTask, version: number): void {
      const review = own(task)
      const latest = review.materials.at(-1)
      const isUnderWay = review.rounds.some(
        ({ state, delivery }) => state === 'open' || delivery === 'pending',
      )
      const fits = latest?.version === version && latest.reason === 'final' && latest.complete
      if (!fits || latest.confirmation || hasEnded(task)) throw new Refusal(409, OUTDATED)
      const isShown = stopOf(task)?.id === review.capturedStop
      if (!isShown || isUnderWay) throw new Refusal(409, ON_ITS_WAY)
      const confirmation = { at: now(), evidence: 'link_holder' } as const
      change(review, { materials: [...review.materials.slice(0, -1), { ...latest, confirmation }] })
      tell(task, `第 ${version} 版材料已核对`)
    },
  }
}

export type Reviews = ReturnType<typeof createReviews>
