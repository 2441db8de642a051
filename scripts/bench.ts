import { prepareProgram } from './lib/program.ts';

const parts = [
  'browsing',
  'searching',
  'indexing',
  'inspector',
  'transfers',
  'tags',
  'backfill',
  'emptying',
  'moving',
  'reclassing',
  'halfUploads',
  'crossing',
  'lifecycle',
  'history',
  'comparing',
  'syncing',
  'deploying',
  'scanning',
  'detecting',
  'pulling',
  'firstSync',
  'editing',
  'drives',
  'mounting',
  'snippets',
  'printing',
  'selecting',
  'exporting',
  'handlerTyping',
  'vault',
  'record',
];
/** Only runs when it is named, as it asks a bucket of the user's. */
const live = 'live';

/** Measures the program beside others, on a computer that has nothing else to do: all parts, or those that are named. */
const chosen = process.argv.slice(2).filter((argument) => !argument.startsWith('--'));
const unknown = chosen.find((part) => ![...parts, live].includes(part));
if (unknown) {
  console.error(`There is no part "${unknown}", only ${parts.join(', ')}.`);
  process.exit(1);
}
prepareProgram();
// Not by its plain name, as its functions for the page are checked with the rest of test/.
for (const part of chosen.length ? chosen : parts)
  await import(new URL(`../test/bench/${part}.ts`, import.meta.url).href);
