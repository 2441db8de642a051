import { type UploadOutcome, type UploadProgress, uploadEvents } from '@corvane/bridge/transfers/uploads.ts';
import type { Page } from '@corvane/shell';
import { push } from '../../requests/bridge.ts';

const interval = 100;

/** Tells the window about uploads. Of an upload's progress it hears only the newest, a few times a second. */
export class UploadEvents {
  readonly #getPage: () => Pick<Page, 'send'> | undefined;
  /** By upload key. */
  readonly #progress = new Map<string, UploadProgress>();
  #timer: NodeJS.Timeout | undefined;

  constructor(getPage: () => Pick<Page, 'send'> | undefined) {
    this.#getPage = getPage;
  }

  progress(uploadKey: string, progress: UploadProgress): void {
    this.#progress.set(uploadKey, progress);
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      for (const key of [...this.#progress.keys()]) this.#pushProgress(key);
    }, interval);
  }

  /** The upload's last progress goes before its outcome. */
  complete(uploadKey: string, outcome: UploadOutcome): void {
    this.#pushProgress(uploadKey);
    push(this.#getPage(), uploadEvents.onUploadFileComplete, outcome);
  }

  /** Nobody is to hear any more of these uploads. */
  forget(): void {
    this.#progress.clear();
  }

  #pushProgress(uploadKey: string): void {
    const progress = this.#progress.get(uploadKey);
    this.#progress.delete(uploadKey);
    if (progress) push(this.#getPage(), uploadEvents.onUploadProgress, progress);
  }
}
