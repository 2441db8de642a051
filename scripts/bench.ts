import { prepareProgram } from './lib/program.ts';

/** Times the program beside the bare AWS SDK, on a computer that has nothing else to do. */
prepareProgram();
// Not by its plain name, as its functions for the page are checked with the rest of test/.
await import(new URL('../test/bench/bench.ts', import.meta.url).href);
