import { ListObjectsV2Command, type S3Client } from '@aws-sdk/client-s3';
import type { DeepLinkTarget } from '@corvane/bridge/app/deepLinks.ts';
import type { Answer } from '@corvane/bridge/failure.ts';
import { withinTime } from '../../async/withinTime.ts';
import { failureOf } from '../../requests/answer.ts';
import { isFilled, isText } from '../../requests/inputs.ts';

interface TargetClients {
  /** The shared client of who is signed in. */
  getSessionClient(target: DeepLinkTarget): S3Client;
  /** A client of a saved account, which the check closes. */
  createAccountClient(accountId: string, region: string | undefined): Promise<S3Client>;
}

/** In milliseconds. */
const patience = 15_000;

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for
const controlCharacters = /[\0-\x1f\x7f]/;

/** Answers whether the place that a link leads to can be listed, by the account that is to open it. */
export async function checkDeepLinkTarget(
  target: DeepLinkTarget,
  { getSessionClient, createAccountClient }: TargetClients,
): Promise<Answer> {
  const { bucket, prefix = '', region, accountId } = target;
  const end = new AbortController();
  const list = async (client: S3Client) => {
    end.signal.throwIfAborted();
    const request = new ListObjectsV2Command({ Bucket: bucket, Prefix: prefix, MaxKeys: 1 });
    await client.send(request, { abortSignal: end.signal });
  };
  const listAs = async (account: string) => {
    const client = await createAccountClient(account, region);
    try {
      await list(client);
    } finally {
      client.destroy();
    }
  };
  try {
    if (!isFilled(bucket) || /[\s/\\]/.test(bucket) || controlCharacters.test(bucket))
      throw new Error('A valid deep-link bucket is required.');
    if (!isText(prefix) || prefix.length > 1024 || controlCharacters.test(prefix))
      throw new Error('A valid deep-link prefix is required.');
    await withinTime(
      accountId ? listAs(accountId) : list(getSessionClient(target)),
      patience,
      'Deep-link access check timed out. Check authentication and network access, then retry.',
    );
    return { success: true };
  } catch (error) {
    const { error: reason, code } = failureOf(error, 'The bucket is unavailable or cannot be listed.');
    return { success: false, error: `Cannot open bucket “${bucket ?? ''}”: ${reason}`, code };
  } finally {
    end.abort();
  }
}
