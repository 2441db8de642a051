/** A computer that is used until its process is killed. It prints what is done. */
import { Computer, type ComputerOptions } from './computer.ts';

const options: ComputerOptions = JSON.parse(process.argv[2]!);
const { now } = Date;
const { ahead = 0 } = options;

/** A clock that is wrong for all of the program. */
globalThis.Date = class extends Date {
  constructor(...time: []) {
    super(...(time.length > 0 ? time : ([now() + ahead] as unknown as [])));
  }

  static override now = () => now() + ahead;
} as DateConstructor;

const computer = new Computer({ ...options, ahead: 0, log: (text) => process.stdout.write(`${text}\n`) });
await computer.work(Number.POSITIVE_INFINITY);
