/** Somebody who uses the program until it has done enough or is killed. It prints what is done. */
import { Lots } from '../sync-trials/lots.ts';
import { Person, type PersonOptions } from './person.ts';
import { rest } from './rest.ts';
import { spareAllBegun } from './transfers.ts';
import { takeOutAll } from './vaults.ts';
import { work } from './work.ts';

export interface PersonRun extends Omit<PersonOptions, 'lots' | 'log'> {
  seed: number;
  /** How many things the person does; without it, they go on until the program is killed. */
  length?: number;
}

const { seed, length = Number.POSITIVE_INFINITY, ...options }: PersonRun = JSON.parse(process.argv[2]!);
process.env.HOME = process.env.TMPDIR = options.home;
const log = (text: string) =>
  process.stdout.write(`${text.replaceAll(options.home, '~').replaceAll('\n', ' ')}\n`);
// The program writes its own log there.
console.log = console.info = () => {};
const person = new Person({ ...options, lots: new Lots(seed), log });
let isQuitting = false;
process.on('SIGTERM', () => {
  isQuitting = true;
});
/** From then on the program answers nothing any more. */
const unlessQuitting = (error: unknown) => {
  if (!isQuitting) throw error;
};
process.on('unhandledRejection', unlessQuitting);
await person.start();
await spareAllBegun(person);
await work(person, length).catch(unlessQuitting);
if (!isQuitting) {
  log('All comes to rest');
  await rest(person);
  await takeOutAll(person);
  process.kill(process.pid, 'SIGTERM');
}
