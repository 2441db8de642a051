/*
 * Asks CloudTrail in the Regions of the chosen buckets for its trails, and files each trail with a
 * bucket as a log source of that bucket. It needs the Regions that chooseBuckets has found. One
 * failing Region does not end the check.
 */
import { DescribeTrailsCommand, type Trail } from '@aws-sdk/client-cloudtrail';
import { addLogSource, bucketsToRead, type ScanRun, takeStop } from './scanRun.ts';

const MAX_TRAIL_REGIONS = 20;

/** Finds the buckets that CloudTrail writes logs into. */
export async function checkCloudTrail(run: ScanRun): Promise<void> {
  const { gate, deps, fallbackRegion } = run;
  const report = (status: 'ok' | 'unavailable', detail: string) =>
    run.accountChecks.push({ name: 'CloudTrail', status, detail });
  // Buckets in eu-west-1, eu-west-1 and an unknown Region lead to two Regions: eu-west-1 and the
  // fallback.
  const regions = [...new Set(bucketsToRead(run).map(({ region }) => region || fallbackRegion))].slice(
    0,
    MAX_TRAIL_REGIONS,
  );
  // A trail of all Regions is told of in each of them.
  const trails = new Map<string, Trail>();
  let failed = 0;
  for (const region of regions) {
    try {
      const client = await deps.getCloudTrail(region);
      const describe = new DescribeTrailsCommand({ includeShadowTrails: true });
      const { trailList = [] } = await gate('cloudtrail', () => client).send(describe);
      for (const trail of trailList)
        if (trail.S3BucketName) trails.set(trail.TrailARN ?? `${trail.HomeRegion}:${trail.Name}`, trail);
    } catch (error) {
      const stop = takeStop(run, error);
      if (stop === 'exhausted') report('unavailable', 'Request budget reached.');
      if (stop) return;
      failed += 1;
    }
  }
  for (const { Name, S3BucketName = '', S3KeyPrefix = '' } of trails.values()) {
    const folder = S3KeyPrefix.replace(/\/+$/, '');
    // A key prefix of audit/ gives audit/AWSLogs/, and an empty one gives AWSLogs/ without a
    // leading slash.
    const prefix = `${folder && `${folder}/`}AWSLogs/`;
    addLogSource(run, S3BucketName, { source: 'cloudtrail', origin: `trail ${Name}`, prefix });
  }
  const failures = failed ? `; DescribeTrails failed in ${failed} Region(s)` : '';
  // With no Regions at all, failed is 0 and the check counts as 'ok'.
  report(
    failed && failed === regions.length ? 'unavailable' : 'ok',
    `${trails.size} trail(s) found across ${regions.length} Region(s)${failures}.`,
  );
}
