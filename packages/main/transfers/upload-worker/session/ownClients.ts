import type { S3Client } from '@aws-sdk/client-s3';
import type { UploadTask } from '../messages.ts';
import type { CurrentSession } from './currentSession.ts';
import type { UploadSignIn } from './uploadSession.ts';

/** Nobody is signed in whose upload it is. */
export class SignInGoneError extends Error {
  constructor() {
    super('The credentials that started this upload are no longer available');
  }
}

/** The clients of one upload. They never act for anybody else than who started it. */
export class OwnClients {
  readonly #task: Pick<UploadTask, 'identity'>;
  readonly #signIn: CurrentSession;
  #session: UploadSignIn | undefined;

  constructor(task: Pick<UploadTask, 'identity'>, signIn: CurrentSession) {
    this.#task = task;
    this.#signIn = signIn;
  }

  /** The sign-in whose keys were used last. */
  get session(): UploadSignIn | undefined {
    return this.#session;
  }

  /** Whether no other keys of the same sign-in are there or can still come. */
  get isOver(): boolean {
    const { session } = this.#signIn;
    return !session?.belongsTo(this.#task.identity) || session.hasExpired;
  }

  /** The client of the current sign-in, or after a switch to another one the client used so far. */
  get(region: string): S3Client {
    const { session } = this.#signIn;
    if (session?.belongsTo(this.#task.identity)) this.#session = session;
    return this.getLast(region);
  }

  getLast(region: string): S3Client {
    if (!this.#session) throw new SignInGoneError();
    return this.#session.getOrCreateClient(region);
  }
}
