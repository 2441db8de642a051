import { defaultTrustedCertificates } from '../../../connections/index.ts';
import { ObjectReceiver } from './objectReceiver.ts';
import type { Outcome, WholeObject } from './wholeObjects.ts';

/** How many threads there are at most: each takes up 20 MB. */
const mostThreads = 4;

/** Receives small objects in one thread, or in several where the disk is slow. */
export class ObjectReceivers {
  readonly #extraCa: string[];
  #receivers: ObjectReceiver[] = [];

  /** These certificates, as PEM, are trusted beside the usual ones. */
  constructor(extraCa: string[] = []) {
    this.#extraCa = extraCa;
  }

  receive(object: WholeObject, onBytes: (length: number) => void): Promise<Outcome> {
    return this.#choose().receive(object, onBytes);
  }

  /** Breaks off what runs. Nothing more is received. */
  stop(): void {
    for (const receiver of this.#receivers) receiver.stop();
  }

  async close(): Promise<void> {
    await Promise.all(this.#receivers.map((receiver) => receiver.close()));
  }

  #choose(): ObjectReceiver {
    this.#receivers = this.#receivers.filter(({ hasEnded }) => !hasEnded);
    const [idlest] = this.#receivers.toSorted((one, other) => one.load - other.load);
    const isFull = this.#receivers.length === mostThreads;
    if (idlest && (idlest.load === 0 || !idlest.isHeldUp || isFull)) return idlest;
    const added = new ObjectReceiver({ ca: [...defaultTrustedCertificates(), ...this.#extraCa] });
    this.#receivers.push(added);
    return added;
  }
}
