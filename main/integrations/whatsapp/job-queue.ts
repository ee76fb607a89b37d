/** Does its jobs one at a time, the oldest first. */
export class JobQueue<Job> {
  readonly #waiting: Job[] = []
  readonly #run: (job: Job) => Promise<void>
  readonly #pause: () => Promise<void>
  #isWorking = false

  /** A job still waits during the pause before it. `run` must not fail. */
  constructor(run: (job: Job) => Promise<void>, pause = async () => {}) {
    this.#run = run
    this.#pause = pause
  }

  get length(): number {
    return this.#waiting.length
  }

  add(job: Job): void {
    this.#waiting.push(job)
    void this.#work()
  }

  /** Takes out what still waits. */
  drain(): Job[] {
    return this.#waiting.splice(0)
  }

  async #work(): Promise<void> {
    if (this.#isWorking) return
    this.#isWorking = true
    try {
      while (this.#waiting.length > 0) {
        await this.#pause()
        const job = this.#waiting.shift()
        if (job !== undefined) await this.#run(job)
      }
    } finally {
      this.#isWorking = false
    }
  }
}
