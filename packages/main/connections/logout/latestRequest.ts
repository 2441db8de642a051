import { codedError } from '../../errors/codedError.ts';
import { endOfRequest, type RequestEnd } from './requestCalls.ts';

/** Of one kind of request, the latest that has begun: the one before ends with this code and message. */
export class LatestRequest {
  readonly #code: string;
  readonly #message: string;
  #latest: RequestEnd | undefined;

  constructor(code: string, message: string) {
    this.#code = code;
    this.#message = message;
  }

  /** To be called while the new request is being answered. */
  begin(): void {
    this.end();
    this.#latest = endOfRequest();
  }

  end(): void {
    this.#latest?.end(codedError(this.#code, this.#message));
  }
}
