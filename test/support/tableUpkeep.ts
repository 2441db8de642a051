/*
 * Answers the maintenance requests of S3 Tables from memory. The two records of settings are
 * returned along with the answers, so a test can read what was saved or change what will be
 * served.
 */
import type { Answer } from '../aws/backend.ts';

/** The upkeep of tables, which moto lacks: one set of settings for all, replaced as a whole, as S3 does it. */
export function tableUpkeep() {
  const settings: Record<string, object> = {
    icebergCompaction: {
      status: 'enabled',
      settings: { icebergCompaction: { targetFileSizeMB: 512, strategy: 'sort' } },
    },
    icebergSnapshotManagement: {
      status: 'enabled',
      settings: { icebergSnapshotManagement: { minSnapshotsToKeep: 3, maxSnapshotAgeHours: 120 } },
    },
  };
  const ofBucket: Record<string, object> = {
    icebergUnreferencedFileRemoval: {
      status: 'enabled',
      settings: { icebergUnreferencedFileRemoval: { unreferencedDays: 3, nonCurrentDays: 10 } },
    },
  };
  // The patterns do not overlap: the second allows only a slash and a word after "maintenance", so
  // the job status does not match it.
  const answers: Answer[] = [
    {
      match: { service: 's3tables', path: /\/maintenance-job-status$/ },
      reply: () =>
        Response.json({
          tableARN: 'arn',
          status: {
            icebergCompaction: { status: 'Successful', lastRunTimestamp: '2026-12-31T04:00:00Z' },
            icebergSnapshotManagement: { status: 'Failed', failureMessage: 'The table has no metadata.' },
          },
        }),
    },
    {
      match: { service: 's3tables', path: /\/maintenance(\/\w+)?$/ },
      reply({ method, path }, body) {
        // Paths that begin with "/buckets/" concern the table bucket, others a table.
        const kept = path.startsWith('/buckets/') ? ofBucket : settings;
        if (method !== 'PUT')
          return Response.json({ tableARN: 'arn', tableBucketARN: 'arn', configuration: kept });
        // The last part of the path names the setting. A PUT to
        // ".../maintenance/icebergCompaction" replaces that entry whole and leaves its neighbours.
        kept[path.split('/').at(-1)!] = JSON.parse(body).value;
        return new Response(null, { status: 204 });
      },
    },
  ];
  return { answers, settings, ofBucket };
}
