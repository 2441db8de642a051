import type { S3Client } from '@aws-sdk/client-s3';
import { isAwsRegionName } from './awsRegionName.ts';
import { getBucketRegionFromError } from './bucketRegion.ts';

/** What is looked at of requests and replies, whatever the command. */
interface Input {
  Bucket?: unknown;
  Body?: unknown;
}
interface Output {
  /** The buckets of a list. */
  Buckets?: { Name?: string; BucketRegion?: string }[];
}

/** Where buckets are, as AWS has told one sign-in. Its clients send every request to the Region of its bucket. */
export class RegionMemory {
  readonly #regions = new Map<string, string>();

  get(bucketName: unknown): string | undefined {
    return this.#regions.get(bucketName as string);
  }

  note(bucketName: unknown, region: string | undefined): void {
    if (typeof bucketName === 'string' && isAwsRegionName(region)) this.#regions.set(bucketName, region);
  }

  /**
   * Sends the client's requests to the Regions of their buckets. One that AWS refuses because its bucket is elsewhere
   * goes there at once. The client itself stays in its Region: others use it at the same time.
   */
  guide(client: S3Client): S3Client {
    const { endpointProvider } = client.config;
    client.config.endpointProvider = (parameters, context) => {
      const Region = this.get(parameters.Bucket) ?? parameters.Region;
      return endpointProvider({ ...parameters, Region }, context);
    };
    client.middlewareStack.add(
      (next, context) => async (args) => {
        const { Bucket, Body } = args.input as Input;
        // The new bucket may be elsewhere than an earlier one of its name.
        if (context.commandName === 'CreateBucketCommand') {
          this.#regions.delete(Bucket as string);
          return await next(args);
        }
        try {
          const result = await next(args);
          const { statusCode } = result.response as { statusCode?: number };
          // A link is signed without asking, and this one command is answered in every Region.
          if (statusCode && context.commandName !== 'GetBucketLocationCommand')
            this.note(Bucket, context.signing_region);
          for (const { Name, BucketRegion } of (result.output as Output).Buckets ?? []) {
            this.note(Name, BucketRegion);
          }
          return result;
        } catch (error) {
          const region = getBucketRegionFromError(error)?.toLowerCase();
          this.note(Bucket, region);
          const isElsewhere = isAwsRegionName(region) && region !== context.signing_region;
          if (!isElsewhere || !canRepeat(Body)) throw error;
          console.log(`[S3] ${Bucket} is in ${region}, not in ${context.signing_region}.`);
          return await next(args);
        }
      },
      { name: 'corvaneRegionMemory', step: 'initialize' },
    );
    return client;
  }
}

/** Of a stream, a part may have been sent and be gone. */
function canRepeat(body: unknown): boolean {
  return body === undefined || typeof body === 'string' || body instanceof Uint8Array;
}
