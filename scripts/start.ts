import { prepareProgram } from './lib/program.ts';

/** Starts Corvane from its sources, in this same process. */
prepareProgram();
await import('../packages/main/index.ts');
