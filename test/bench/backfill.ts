/*
 * Times how long the program takes to list a bucket and send a function one event for each object,
 * against the same work done with the bare SDK clients. Both talk to one server in a thread, with
 * the same objects and the same number of lanes. The rounds run strictly one after another,
 * program first and SDK second, and the medians are printed at the end together with the load of
 * the computer.
 */
import { Lambda } from '@aws-sdk/client-lambda';
import { paginateListObjectsV2 } from '@aws-sdk/client-s3';
import type { BackfillProgress } from '@corvane/bridge/lambda/backfill.ts';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { buildBackfillEvent } from '../../packages/main/lambda/trigger-modes/backfillEvent.ts';
import { inThousands } from '../../packages/main/text/inThousands.ts';
import { awsEnvironment } from '../aws/environment.ts';
import { launchApp } from '../support/launchApp.ts';
import { createSdkClient } from './createSdkClient.ts';
import { median, printLoad, printTimes } from './figures.ts';
import { type Load, watchLoad } from './programLoad.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'photos';
const objects = 5000;
const lanes = 10;
const rounds = 5;

console.log(`
Corvane and the AWS SDK's bare client take turns at sending a function ${inThousands(objects)} objects, ${lanes} at a time, on a stand-in that
answers at once (the median of ${rounds} times). 1.2 times as long is the goal. Other programs that run meanwhile spoil the figures.
`);
// The number makes a computed folder, so 5,000 objects take no room. The app is declared later and
// so is closed first, while its server still runs.
await using server = await startServerThread({ buckets: { [bucketName]: { 'old/': objects } } });
const [s3, lambda] = [createSdkClient(server), new Lambda(server)];
const region = server.region;

await using app = await launchApp({ env: { ...awsEnvironment(server), CORVANE_DEMO_SESSION: '1' } });
await app.page.getByRole('button', { name: `Select bucket: ${bucketName}` }).waitFor();
/**
 * The inner function runs in the page and sees no variables from here, so all it needs goes in as
 * an argument.
 */
const inProgram = (round: number) =>
  app.page.evaluate(
    async (request) => {
      const ended = Promise.withResolvers<BackfillProgress>();
      // Listens before the start, or a backfill that ends quickly could report its end unheard.
      const stopListening = api.onLambdaBuilderBackfillProgress((progress) => {
        if (['done', 'cancelled', 'error'].includes(progress.phase)) ended.resolve(progress);
      });
      // The clock covers the call, the listing and the sending, until the last progress message
      // arrives.
      const start = performance.now();
      const reply = await api.lambdaBuilderStartBackfill(request);
      if (!reply.success) throw new Error(reply.error);
      const { invoked, error, errors } = await ended.promise;
      const time = performance.now() - start;
      stopListening();
      // A backfill that was cancelled or left objects out would look fast, so it stops the
      // benchmark instead of counting.
      if (invoked !== request.objects) throw new Error(JSON.stringify([error, errors]));
      return time;
    },
    {
      backfillId: `backfill-${round}`,
      functionName: 'note',
      bucketName,
      region,
      concurrency: lanes,
      objects,
    },
  );

/**
 * The listing is timed too, as it is for the program.
 */
async function withSdk(): Promise<number> {
  const start = performance.now();
  const found: { key: string; size: number; eTag: string }[] = [];
  for await (const { Contents = [] } of paginateListObjectsV2({ client: s3 }, { Bucket: bucketName }))
    found.push(...Contents.map(({ Key, Size, ETag }) => ({ key: Key!, size: Size!, eTag: ETag! })));
  // Payloads come from the program's own buildBackfillEvent, so both sides send alike. With the
  // type Event, Lambda answers without waiting for the function.
  await inLanes(lanes, found, (object) =>
    lambda.invoke({
      FunctionName: 'note',
      InvocationType: 'Event',
      Payload: JSON.stringify(buildBackfillEvent({ bucketName, region, ...object })),
    }),
  );
  return performance.now() - start;
}

const [program, sdk, loads]: [number[], number[], Load[]] = [[], [], []];
for (let round = 0; round < rounds; round += 1) {
  // Watches both timings of the round, so that foreign load on either one shows.
  const loadSoFar = await watchLoad(app);
  program.push(await inProgram(round));
  // The window draws all the time, which takes as much from one as from the other.
  sdk.push(await withSdk());
  loads.push(await loadSoFar());
}
printTimes(`Sending a function ${inThousands(objects)} objects`, median(program), median(sdk));
printLoad(loads);
s3.destroy();
lambda.destroy();
