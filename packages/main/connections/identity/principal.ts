import { createHash } from 'node:crypto';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';

/** Whom AWS takes the session for, in a form that stays the same when its keys are renewed. */
export interface Principal {
  account: string;
  arnHash: string;
}

/** The answer of STS to "who am I?", as far as it matters here. */
interface StsIdentity {
  Account?: string | undefined;
  Arn?: string | undefined;
}

/** The principal of the last sign-in that has asked STS for it. */
export class SignedInPrincipal {
  #record: (Principal & { authMode: AuthMode }) | null = null;

  /** An identity that lacks something leaves none. */
  recordSignedInPrincipal(authMode: AuthMode, { Account, Arn }: StsIdentity): void {
    this.#record = Account && Arn ? { authMode, account: Account, arnHash: hashCliPrincipal(Arn) } : null;
  }

  /** Nothing when the record belongs to a sign-in of another kind. */
  signedInPrincipal(authMode: AuthMode | null): (Principal & { authMode: AuthMode }) | null {
    return this.#record && this.#record.authMode === authMode ? { ...this.#record } : null;
  }

  clearSignedInPrincipal(): void {
    this.#record = null;
  }
}

/** The SHA-256 of a principal's ARN. */
export function hashCliPrincipal(arn: string): string {
  return createHash('sha256').update(withoutSessionName(arn)).digest('hex');
}

/** A principal's ARN, an assumed role's without the name of its session, which each sign-in changes. */
export function withoutSessionName(arn: string): string {
  return arn.replace(/^(arn:[^:]+:sts::\d+:assumed-role\/[^/]+)\/.*$/, '$1');
}
