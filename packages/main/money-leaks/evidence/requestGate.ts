import type { ScannedService } from '@corvane/bridge/money-leaks/report.ts';

/** Ends the reading at AWS. Unlike a failure of one request, it is no fault of what was read. */
abstract class ScanStop extends Error {}

export class BudgetExhaustedError extends ScanStop {
  override readonly name = 'BudgetExhaustedError';
  override readonly message = 'Request budget reached';
}

export class ScanCancelledError extends ScanStop {
  override readonly name = 'ScanCancelledError';
  override readonly message = 'Scan cancelled';
}

/** Nobody waits for the scan any more, or somebody else has signed in. `cause` tells which. */
export class SignInEndedError extends ScanStop {
  override readonly name = 'SignInEndedError';
}

/** There is no way to where a bucket is: what else there is to read of it would only take long. */
export class UnreachableError extends ScanStop {
  override readonly name = 'UnreachableError';
  override readonly message = 'No connection: the rest of this bucket was not read.';
}

export function isStop(error: unknown): boolean {
  return error instanceof ScanStop;
}

/** How many requests a scan may send, and has sent. */
export class RequestBudget {
  readonly limit: number;
  used = 0;
  /** A request was refused. */
  exhausted = false;
  readonly byService: Partial<Record<ScannedService, number>> = {};

  constructor(limit: number) {
    this.limit = limit;
  }

  take(service: ScannedService): void {
    if (this.used >= this.limit) {
      this.exhausted = true;
      throw new BudgetExhaustedError();
    }
    this.used += 1;
    this.byService[service] = (this.byService[service] ?? 0) + 1;
  }
}

/** Makes of a client one that counts each request before it is sent. It is the only way from a scan to AWS. */
export type RequestGate = <Client extends SendingClient>(
  service: ScannedService,
  client: () => Client,
) => Client;

interface SendingClient {
  config: object;
  // biome-ignore lint/suspicious/noExplicitAny: the clients of all AWS services, whatever they send and answer.
  send(command: any, options?: any): Promise<any>;
}

/** `checkSignIn` fails once the scan's sign-in has ended. */
export function createRequestGate(
  budget: RequestBudget,
  halt: AbortSignal,
  checkSignIn: () => unknown,
): RequestGate {
  const assertSignedIn = () => {
    try {
      checkSignIn();
    } catch (cause) {
      throw new SignInEndedError('The scan has ended with its sign-in', { cause });
    }
  };
  return <Client extends SendingClient>(service: ScannedService, client: () => Client) => {
    const send: SendingClient['send'] = async (command) => {
      if (halt.aborted) throw new ScanCancelledError();
      assertSignedIn();
      budget.take(service);
      try {
        return await client().send(command, { abortSignal: halt });
      } catch (error) {
        if (halt.aborted) throw new ScanCancelledError();
        assertSignedIn();
        throw error;
      }
    };
    return {
      get config() {
        return client().config;
      },
      send,
    } as Client;
  };
}
