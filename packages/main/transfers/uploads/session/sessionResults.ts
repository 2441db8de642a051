import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';

/** Of each kind: a message with a hundred thousand of them would hold up the window for seconds. */
const most = 5000;

/** What has become of a session's files. The window has heard of most of them already. */
export class SessionResults {
  readonly list: UploadResult[] = [];
  #successes = 0;
  #skipped = 0;
  #others = 0;

  get isSuccess(): boolean {
    return this.#others === 0;
  }

  add(result: UploadResult): void {
    const count = result.skipped ? ++this.#skipped : result.success ? ++this.#successes : ++this.#others;
    if (count <= most) this.list.push(result);
  }
}
