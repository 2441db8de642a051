import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import { isSameOwner, type SignedIn } from '../connections/index.ts';

/** The last report, and the lifecycle rules that were shown to the user. They belong to one sign-in, and go with it. */
export class SignInMemory {
  readonly #identity: SignedIn['identity'];
  #owner: Owner | undefined;
  #report: MoneyLeaksReport | undefined;
  readonly #reviewed = new Set<string>();

  constructor(identity: SignedIn['identity']) {
    this.#identity = identity;
  }

  /** To be called when somebody signs in or out. */
  readonly follow = (): void => {
    const owner = this.#identity.currentOwner();
    if (this.#owner && isSameOwner(this.#owner, owner)) return;
    this.#owner = owner;
    this.#report = undefined;
    this.#reviewed.clear();
  };

  get report(): MoneyLeaksReport | undefined {
    this.follow();
    return this.#report;
  }

  keepReport(report: MoneyLeaksReport): void {
    this.follow();
    this.#report = report;
  }

  noteReviewed(bucketName: string, fingerprint: string): void {
    this.follow();
    this.#reviewed.add(`${bucketName} ${fingerprint}`);
  }

  readonly isReviewed = (bucketName: string, fingerprint: string): boolean => {
    this.follow();
    return this.#reviewed.has(`${bucketName} ${fingerprint}`);
  };
}
