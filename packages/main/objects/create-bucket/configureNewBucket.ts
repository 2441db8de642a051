import type { BucketStage } from '@corvane/bridge/objects/createBucket.ts';
import { failureOf } from '../../requests/answer.ts';
import { websiteUrl } from '../../s3/websiteUrl.ts';
import type { NewBucket, StageWork } from './newBucket.ts';
import { setEncryption, setVersioning } from './protection.ts';
import { setPublicAccessBlock } from './publicAccessBlock.ts';
import { runPatiently } from './runPatiently.ts';
import { uploadSampleWebsite } from './sampleWebsite.ts';
import { allowReading, configureWebsite, isWebsite } from './website.ts';

/** The stages that every new bucket goes through, in this order. */
const stagesOfAll: readonly [BucketStage['name'], StageWork][] = [
  ['versioning', setVersioning],
  ['encryption', setEncryption],
  ['publicAccessBlock', setPublicAccessBlock],
  ['websiteConfiguration', configureWebsite],
  ['publicReadPolicy', allowReading],
  ['sampleWebsite', uploadSampleWebsite],
];

export type Configuration =
  | { success: true; stages: BucketStage[]; websiteUrl?: string }
  | { success: false; stages: BucketStage[]; error: string; code: string };

/** Sets up a new bucket, up to the first stage that fails. What was done before stays. */
export async function configureNewBucket(bucket: NewBucket): Promise<Configuration> {
  const stages: BucketStage[] = [];
  for (const [name, work] of stagesOfAll) {
    try {
      stages.push({ name, status: await runPatiently(() => work(bucket)) });
    } catch (failure) {
      const { error, code } = failureOf(failure, `Failed to configure ${name}`);
      stages.push({ name, status: 'failed', error, code });
      return { success: false, stages, error, code };
    }
  }
  const { bucketName, region, options, isCompatible } = bucket;
  // Where other servers show websites, only their providers know.
  const isShown = isWebsite(options) && !isCompatible;
  return { success: true, stages, ...(isShown && { websiteUrl: websiteUrl(bucketName, region) }) };
}
