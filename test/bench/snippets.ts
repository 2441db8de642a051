/*
 * Measures how much longer a small AWS snippet takes in Corvane's sandbox than in a bare Node.js
 * process. The same source runs in both against one local server, with bubblewrap as a further way
 * where it is found. The ways take turns, and the output of each run is checked before its time
 * counts. The medians are printed as multiples of the bare run.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { findBubblewrap } from '@corvane/main/code-runner/sandbox/bubblewrap.ts';
import { executeJavaScript } from '@corvane/main/code-runner/sandbox/executeJavaScript.ts';
import { awsEnvironment } from '../aws/environment.ts';
import { formatTime, median } from './figures.ts';
import { startBenchServer } from './s3Server.ts';

const rounds = 15;
const objects = 1000;

// What the user waits for after the approval: the snippet's own process, the AWS SDK and the request.
console.log(`
A snippet lists a bucket of ${objects} objects in Corvane's sandbox and in bare Node.js, which take turns (the median of ${rounds}
times each). At most 1.5 times as long is the goal. Other programs that run meanwhile spoil the figures.
`);
/**
 * A single request is enough, because S3 lists up to 1000 keys in one answer and the bucket holds
 * just that many.
 */
const snippet = `
const { S3Client, ListObjectsV2Command } = require('@aws-sdk/client-s3');
const client = new S3Client({ forcePathStyle: true });
const { Contents } = await client.send(new ListObjectsV2Command({ Bucket: 'photos' }));
for (const { Key, Size } of Contents) console.log(Key, Size);`;

await using server = await startBenchServer({ buckets: { photos: { 'summer/': objects } } });

/**
 * Without an argument the sandbox is told that there is no bubblewrap, so that both kinds can be
 * measured on one machine.
 */
const inSandbox = (bubblewrap?: string) => async () => {
  const script = {
    code: snippet,
    language: 'javascript',
    credentials: { ...server.credentials, region: server.region },
    timeout: 60_000,
    network: { AWS_ENDPOINT_URL: server.endpoint },
    signal: new AbortController().signal,
  };
  const { output } = await executeJavaScript(script, async () => bubblewrap);
  return output;
};

async function inBareNode(): Promise<string> {
  // The snippet awaits at its top level and uses `require`, so it is wrapped in an async function
  // to run as a CommonJS script.
  const node = spawn(process.execPath, ['--eval', `(async () => {${snippet}})()`], {
    // The AWS SDK is found from here.
    cwd: join(import.meta.dirname, '../../packages/main'),
    env: awsEnvironment(server),
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // Resolves when the process has closed its output, which is when all keys have been printed.
  return text(node.stdout);
}

const bubblewrap = await findBubblewrap();
const ways: [name: string, run: () => Promise<string | undefined>][] = [['Corvane', inSandbox()]];
if (bubblewrap) ways.push(['Corvane behind bubblewrap', inSandbox(bubblewrap)]);
// Has to stay the last one: the ratios below divide by the last median.
ways.push(['bare Node.js', inBareNode]);

const times = ways.map((): number[] => []);
for (let round = 0; round <= rounds; round++) {
  for (const [index, [name, run]] of ways.entries()) {
    const start = performance.now();
    const output = await run();
    // Each key is printed on a line that starts with `summer`. Missing output counts as a failure
    // too, since `undefined` is not 1000.
    if (output?.match(/^summer/gm)?.length !== objects)
      throw new Error(`${name} did not list the bucket: ${output}`);
    // The first time is for the disk to warm up.
    if (round) times[index]!.push(performance.now() - start);
  }
}
const medians = times.map(median);
for (const [index, [name]] of ways.entries()) {
  const ratio = medians[index]! / medians.at(-1)!;
  console.log(
    `  ${name.padEnd(30)}${formatTime(medians[index]!).padStart(9)}   ${ratio.toFixed(2)} times bare Node.js`,
  );
}
