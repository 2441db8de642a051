/*
 * Lists the CloudFront distributions and notes three things in the run: the S3 buckets that serve
 * as origins, the buckets that receive logs, and the invalidations. Origins come with the list,
 * but logging settings take one more request for each distribution, so that part is capped. What
 * was noted before a failure stays in the run, and the outcome goes into accountChecks, except
 * after a cancellation.
 */
import {
  type CloudFrontClient,
  type DistributionSummary,
  GetDistributionConfigCommand,
  ListDistributionsCommand,
} from '@aws-sdk/client-cloudfront';
import { collectInvalidations } from '../evidence/collectInvalidations.ts';
import { describeError } from '../evidence/workItem.ts';
import { addLogSource, type ScanRun, takeStop } from './scanRun.ts';

const listingPages = 10;
const MAX_DISTRIBUTION_CONFIGS = 50;

const actions = 'cloudfront:ListDistributions / GetDistributionConfig / ListInvalidations';

/** Finds the buckets behind CloudFront, those that it writes logs into, and what was invalidated. */
export async function checkCloudFront(run: ScanRun): Promise<void> {
  const { gate, deps, fallbackRegion, scope, nowMs } = run;
  const report = (status: 'ok' | 'unavailable', detail: string) =>
    run.accountChecks.push({ name: 'CloudFront', status, detail });
  try {
    const client = await deps.getCloudFront(fallbackRegion);
    const cloudFront = gate('cloudfront', () => client);
    const distributions = await listDistributions(cloudFront);
    for (const { Origins } of distributions)
      for (const { DomainName = '' } of Origins?.Items ?? []) {
        const bucket = bucketOfOrigin(DomainName);
        if (bucket) run.originBuckets.add(bucket);
      }
    // The cap touches logging alone, since the origins of all listed distributions were noted
    // above. With 60 distributions, 50 configurations are read and the detail says that it was
    // capped.
    const configured = distributions.slice(0, MAX_DISTRIBUTION_CONFIGS);
    for (const { Id } of configured) {
      const { DistributionConfig } = await cloudFront.send(new GetDistributionConfigCommand({ Id }));
      const { Enabled, Bucket, Prefix: prefix = '' } = DistributionConfig?.Logging ?? {};
      if (Enabled && Bucket)
        addLogSource(run, bucketOfLogs(Bucket), {
          source: 'cloudfront',
          origin: `distribution ${Id}`,
          prefix,
        });
    }
    const isCapped = distributions.length > configured.length;
    let detail = `${distributions.length} distribution(s); ${configured.length} logging configuration(s) read`;
    if (isCapped) detail += ` (capped at ${MAX_DISTRIBUTION_CONFIGS})`;
    if (scope === 'account') {
      const named = distributions.map(({ Id = '', DomainName }) => ({ id: Id, domain: DomainName }));
      run.invalidations = await collectInvalidations(cloudFront, named, nowMs);
    } else detail += '; invalidations are only counted in an account-wide scan';
    report('ok', `${detail}.`);
  } catch (error) {
    // takeStop throws again when the sign-in has ended. A cancellation leaves no entry here,
    // because the report has its own flag for that.
    const stop = takeStop(run, error);
    if (stop === 'exhausted') report('unavailable', 'Request budget reached.');
    if (stop) return;
    const reason = describeError(error, actions);
    report('unavailable', `${reason}. CloudFront log targets and invalidations were not checked.`);
  }
}

async function listDistributions(cloudFront: CloudFrontClient): Promise<DistributionSummary[]> {
  const distributions: DistributionSummary[] = [];
  let Marker: string | undefined;
  // Bounds the requests: 10 pages of up to 100 distributions each.
  for (let pages = 0; pages < listingPages; pages++) {
    const { DistributionList } = await cloudFront.send(
      new ListDistributionsCommand({ MaxItems: 100, Marker }),
    );
    distributions.push(...(DistributionList?.Items ?? []));
    if (!DistributionList?.IsTruncated) break;
    Marker = DistributionList.NextMarker;
  }
  return distributions;
}

/** The bucket that a domain name of S3 leads to; nothing for another domain. */
function bucketOfOrigin(domainName: string): string | undefined {
  // Takes what stands before the S3 part: films.s3.eu-west-1.amazonaws.com and
  // films.s3-website-us-east-1.amazonaws.com both give films, while example.com gives undefined.
  return /^(.+?)\.s3([.-]website)?[.-]/.exec(domainName)?.[1];
}

function bucketOfLogs(domainName: string): string {
  // Cuts the S3 ending off, with or without a Region: logs.s3.amazonaws.com gives logs. A name
  // without such an ending comes back unchanged.
  return domainName.replace(/\.s3([.-][a-z\d-]+)?\.amazonaws\.com(\.cn)?$/, '');
}
