import { randomUUID } from 'node:crypto'

const PAUSED = '操作已暂停，请重新观察页面后继续'

/** Proof that an action belongs to the current run of its task. An epoch never comes back. */
export class ControlLease {
  owner: string | null = null
  epoch: string = randomUUID()

  acquire(taskId: string): string {
    if (this.owner !== null) throw new Error('上一轮正在处理，请先停止')
    this.owner = taskId
    this.epoch = randomUUID()
    return this.epoch
  }

  assert(taskId: string, epoch: string | null): void {
    if (this.owner !== taskId || this.epoch !== epoch) throw new Error(PAUSED)
  }

  stop(): void {
    this.owner = null
    this.epoch = randomUUID()
  }
}

/** The run leases of all tasks, at most one for each. */
export class TaskControls {
  readonly #leases = new Map<string, ControlLease>()
  readonly #begins: ((taskId: string) => void)[] = []
  readonly #ends: ((taskId: string) => void)[] = []

  /** The earliest holder. */
  get owner(): string | null {
    return this.owners[0] ?? null
  }

  get owners(): string[] {
    return [...this.#leases.keys()]
  }

  has(taskId: string): boolean {
    return this.#leases.has(taskId)
  }

  acquire(taskId: string): string {
    if (this.has(taskId)) throw new Error('本任务上一轮正在处理')
    const lease = new ControlLease()
    const epoch = lease.acquire(taskId)
    this.#leases.set(taskId, lease)
    for (const follow of this.#begins) follow(taskId)
    return epoch
  }

  /** To be repeated after every wait, before anything is done or answered. */
  assert(taskId: string, epoch: string | null): void {
    const lease = this.#leases.get(taskId)
    if (!lease) throw new Error(PAUSED)
    lease.assert(taskId, epoch)
  }

  /** Without a task it stops them all. */
  stop(taskId?: string): void {
    for (const id of taskId ? [taskId] : this.owners) {
      this.#leases.get(id)?.stop()
      if (this.#leases.delete(id)) for (const follow of this.#ends) follow(id)
    }
  }

  /** Whoever accompanies a run is there from its first step on. */
  onBegin(follow: (taskId: string) => void): void {
    this.#begins.push(follow)
  }

  /** Whoever holds something for a run lets go of it when its lease ends. */
  onEnd(follow: (taskId: string) => void): void {
    this.#ends.push(follow)
  }
}
