import type { UrlSpoolRecord } from './spoolRecord.ts';
import { Staging, type StagingResult, type StagingServices, type StagingStop } from './staging.ts';
import type { StagingProgress } from './stagingReport.ts';

export type { StagingProgress, StagingResult, StagingStop };

/** Fetches the sources of uploads from the web into their spools. */
export class UrlStagings {
  readonly #services: StagingServices;
  readonly #active = new Map<string, Staging>();

  constructor(services: StagingServices) {
    this.#services = services;
  }

  isActive(id: string): boolean {
    return this.#active.has(id);
  }

  /** Fetches the source of a stored record, going on with what is there. One that runs already just goes on. */
  async stage(
    record: UrlSpoolRecord,
    onProgress: (progress: StagingProgress) => void,
  ): Promise<StagingResult> {
    const { id } = record;
    const running = this.#active.get(id);
    if (running) return await running.ended;
    const staging = new Staging(record, onProgress, this.#services);
    this.#active.set(id, staging);
    try {
      return await staging.ended;
    } finally {
      this.#active.delete(id);
    }
  }

  /** Settles when the staging has ended; at once when there is none. */
  async stop(id: string, how: StagingStop): Promise<void> {
    await this.#active.get(id)?.stop(how);
  }
}
