import { once } from 'node:events';
import { join } from 'node:path';
import { startLocalAws } from '../test/aws/index.ts';
import { fillWithSampleData } from '../test/aws/sampleData.ts';
import { provideMoto } from './lib/outside.ts';
import { onEndSignal } from './lib/processes.ts';
import { prepareProgram, startProgram } from './lib/program.ts';
import { cache } from './lib/project.ts';

/** Shows the program at work on sample storage, which lives on this computer until the window is closed. */
prepareProgram(provideMoto);
const aws = await startLocalAws();
await fillWithSampleData(aws.client());
const program = startProgram(
  { ...aws.env, CORVANE_DEMO_SESSION: '1' },
  `--user-data-dir=${join(cache, 'demo')}`,
);
onEndSignal((signal) => program.kill(signal));
const [code] = await once(program, 'exit');
await aws.stop();
process.exitCode = code ?? 1;
