import { once } from 'node:events';
import { startLocalAws } from '../test/aws/index.ts';
import { fillWithSampleData } from '../test/aws/sampleData.ts';
import { ShownDrives } from '../test/drives/shownDrives.ts';
import { fuse, provide, provideMoto } from './lib/outside.ts';

/**
 * Shows a bucket of the sample storage as a folder, as Finder and Explorer show drives, until it is stopped with Ctrl+C:
 * `npm run drive -- BUCKET`.
 */
provide(fuse);
provideMoto();
const aws = await startLocalAws();
await fillWithSampleData(aws.client());
Object.assign(process.env, aws.env);
const drives = new ShownDrives(aws.credentials);
const { folder } = await drives.show({ bucket: process.argv[2] ?? 'nordlicht-photos' });
console.log(`The bucket is in ${folder}. Ctrl+C ends that.`);
await Promise.race(['SIGINT', 'SIGTERM'].map((signal) => once(process, signal)));
await drives[Symbol.asyncDispose]();
await aws.stop();
process.exit();
