import type { Answer } from '@corvane/bridge/failure.ts';
import type { FileCount } from '@corvane/bridge/objects/browsing.ts';
import { holdClient, type SignedIn } from '../../connections/index.ts';
import { answerCoded, refuse } from '../../requests/answer.ts';
import { isFilled } from '../../requests/inputs.ts';
import { listPage } from '../../s3/listing/listPage.ts';

/** Each brings up to a thousand keys. More would cost time and money only for a number that nobody needs exactly. */
const mostRequests = 10;

/** Counts the files in folders, in all that is below them: to the end, or as far as a few requests lead. */
export async function countFiles(
  signedIn: SignedIn,
  { bucketName, prefixes }: { bucketName: string; prefixes: readonly string[] },
): Promise<Answer<FileCount>> {
  if (!isFilled(bucketName)) return refuse('Bucket name is required.', 'InvalidParameter_BucketName');
  return await answerCoded('The files could not be counted.', async () => {
    const client = holdClient(signedIn);
    let count = 0;
    let requests = 0;
    for (const Prefix of prefixes) {
      let ContinuationToken: string | undefined;
      do {
        if (requests === mostRequests) return { count, isComplete: false };
        requests += 1;
        const page = await listPage(client(), { Bucket: bucketName, Prefix, ContinuationToken });
        // Keys that end so stand for empty folders.
        count += (page.Contents ?? []).filter(({ Key }) => !Key!.endsWith('/')).length;
        ContinuationToken = page.NextContinuationToken;
        if (page.IsTruncated && !ContinuationToken) return { count, isComplete: false };
      } while (ContinuationToken);
    }
    return { count, isComplete: true };
  });
}
