/*
 * Answers two requests about AWS's own records: one gathers CloudTrail events and Access Analyzer
 * findings for a bucket, the other the account's organization and Storage Lens dashboards. Both
 * check the sign-in before they ask AWS anything, and then settle on a Region. Sources that the
 * user may not read turn into warnings or error fields, so that one closed service does not hide
 * the others.
 */
import { awsAuditRequests, type BucketEvidence } from '@corvane/bridge/aws-audit/requests.ts';
import type { RequestRegistry } from '@corvane/shell';
import {
  type AwsClient,
  type AwsServices,
  findCallerAccount,
  type QueryServices,
  serviceAsker,
} from '../connections/index.ts';
import { messageOf } from '../errors/messageOf.ts';
import { answer } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { isFilled, numberWithin, requireInput } from '../requests/inputs.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { toBucketArn } from '../s3/bucketArn.ts';
import { partitionOf } from '../s3/partitionOf.ts';
import { readFindings } from './readFindings.ts';
import { readLenses } from './readLenses.ts';
import { readTrail } from './readTrail.ts';

type AuditServices = AwsServices & QueryServices;

const limitations = [
  'CloudTrail LookupEvents covers management events. Object-level data events appear only when a trail or event data store records them.',
  'Access Analyzer findings are regional and depend on an active account or organization analyzer.',
];
/**
 * Brings the days into the range from 1 to 90: 365 becomes 90, and -4 becomes 1.
 */
const daysWithin = numberWithin(1, 90);

/** Answers what AWS itself has on record about a bucket and the reports on its account. */
export function registerAwsAuditIPCHandlers(requests: RequestRegistry, services: AuditServices): void {
  const { clients, identity } = services;
  // Ties a service's name and client class to this session. The class is imported inside a
  // function, so its package need not load when the handlers are registered.
  const askerOf = <Client extends AwsClient>(
    service: string,
    load: Parameters<typeof clients.serviceClients<Client>>[1],
  ) => serviceAsker(services, clients.serviceClients(service, load), 'A Region is required');
  const askTrail = askerOf('CloudTrail', async () => (await import('@aws-sdk/client-cloudtrail')).CloudTrail);
  const askAnalyzer = askerOf(
    'IAM Access Analyzer',
    async () => (await import('@aws-sdk/client-accessanalyzer')).AccessAnalyzer,
  );
  const askOrganizations = askerOf(
    'AWS Organizations',
    async () => (await import('@aws-sdk/client-organizations')).Organizations,
  );
  /** The keys for a server of the user's own go nowhere else. */
  const requireAws = () => {
    // Comes before the check of the endpoint: who is signed out hears of missing credentials, not
    // of the server.
    requireInput(identity.currentOwner(), 'No credentials available');
    requireInput(
      !clients.getEndpointConfig(),
      'AWS has nothing on record about this server. Sign in to AWS.',
    );
  };
  // A given Region wins over the session's current one; us-east-1 serves when there is neither.
  const regionFor = (region: unknown) =>
    isFilled(region) ? region : (clients.getCurrentRegion() ?? 'us-east-1');

  const handlers = logged<typeof awsAuditRequests>({
    awsAuditInspectBucket: ({ bucketName, region: wanted, days }) =>
      answer('Could not inspect the bucket', async () => {
        requireInput(isFilled(bucketName), 'bucketName is required');
        requireAws();
        const region = regionFor(wanted);
        // Filled step by step by both sources. `warnings` and the analyzer's lists are changed in
        // place, so they must stay the same arrays until the end.
        const evidence: BucketEvidence = {
          cloudTrailEvents: [],
          analyzers: [],
          findings: [],
          warnings: [],
          limitations,
        };
        const { warnings } = evidence;
        // Makes a `catch` handler that notes the failure and lets the request go on; `void` drops
        // the new length that `push` returns.
        const warnOf = (source: string) => (error: unknown) =>
          void warnings.push(`${source} unavailable: ${messageOf(error) || 'unknown error'}`);
        // The sources are asked one after the other, so CloudTrail's warnings come before those of
        // the analyzers.
        await askTrail(region, async (trail) => {
          // `days || 30` turns 0 into 30 as well, before the range is applied.
          const { events, hasMore } = await readTrail(trail, bucketName, daysWithin(days || 30, 30));
          evidence.cloudTrailEvents = events;
          if (hasMore)
            warnings.push('CloudTrail results are limited to the newest 50 matching management events.');
        }).catch(warnOf('CloudTrail'));
        // The ARN depends on the partition: `photos` in cn-north-1 is `arn:aws-cn:s3:::photos`.
        // With the wrong one the filter would match nothing.
        const bucketArn = toBucketArn(bucketName, partitionOf(region));
        await askAnalyzer(region, (analyzer) => readFindings(analyzer, bucketArn, evidence)).catch(
          warnOf('IAM Access Analyzer'),
        );
        return evidence;
      }),

    awsAuditOrganizationStorageLens: ({ region: wanted }) =>
      answer('Could not inspect organization Storage Lens', async () => {
        requireAws();
        const region = regionFor(wanted);
        // Nothing catches a failure here, so without the account's ID the whole request fails,
        // unlike with the organization below.
        const accountId = await findCallerAccount(services);
        // Comes to an object with either `organization` or `organizationError`, which is spread
        // into the answer. An account outside any organization takes the second way, as AWS
        // answers it with an error.
        const membership = await askOrganizations(region, async (client) => {
          const { Organization: found } = await client.describeOrganization();
          const organization = found && {
            id: found.Id,
            arn: found.Arn,
            managementAccountId: found.MasterAccountId,
            featureSet: found.FeatureSet,
          };
          return { organization };
        }).catch((error) => ({ organizationError: messageOf(error) || 'Organizations access unavailable' }));
        // One unreadable dashboard is an entry with an error, but a listing that fails ends the
        // request.
        return { accountId, ...membership, configurations: await readLenses(services, region) };
      }),
  });
  registerHandlers(requests, awsAuditRequests)(handlers);
}
