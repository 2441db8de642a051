/*
 * Answers requests to list, read, make, delete and reroute Multi-Region Access Points. Inputs are
 * checked, then the work runs through askS3Control, which hands it a control client and the
 * account ID to use. Management goes to one fixed Region, while routes may be read and changed
 * through several, one after another, when a connection fails. Making and deleting only begin an
 * operation: they answer with a request token ARN, by which its progress can be asked for later.
 */
import { randomUUID } from 'node:crypto';
import type { S3Control } from '@aws-sdk/client-s3-control';
import { multiRegionAccessPointRequests } from '@corvane/bridge/bucket-settings/multiRegionAccessPoints.ts';
import type { RequestRegistry } from '@corvane/shell';
import { isTransientTransferError } from '../../errors/awsErrors.ts';
import { answerCoded, refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireConfirmation, trimmed } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import { askS3Control } from '../s3-control/askS3Control.ts';
import type { BucketSettingsServices } from '../services.ts';
import { describeMultiRegionAccessPoint, describeOperation } from './describeMultiRegion.ts';
import {
  classifyMrapRouting,
  MRAP_NAME,
  validateMrapCreateInput,
  validateMrapRoutes,
} from './multiRegionInputs.ts';

const features = 'Multi-Region Access Points';

/** Where they are made and deleted, wherever their buckets are. */
const managementRegion = 'us-west-2';

/** Each of these knows the routes, and can change them while others are out of reach. */
const MRAP_FAILOVER_REGIONS = ['us-east-1', 'us-west-2', 'ap-southeast-2', 'ap-northeast-1', 'eu-west-1'];

/** Answers the window's requests for access points that lead to buckets in several Regions. */
export function registerMultiRegionAccessPoints(
  requests: RequestRegistry,
  services: BucketSettingsServices,
): void {
  type Work<Result> = (control: S3Control, AccountId: string) => Promise<Result>;
  // Goes to the managing Region unless told otherwise. Only askForRoutes passes another one.
  const ask = <Result>(accountId: string | undefined, work: Work<Result>, region = managementRegion) =>
    askS3Control(services, { features, region, accountId }, work);

  /** Answers which Region has done it, too. */
  const askForRoutes = async <Result>(accountId: string | undefined, work: Work<Result>) => {
    // Held before the first try and called again before each further one. The client it returns is
    // not used: the call matters because, if it throws, no other Region is asked.
    const checkSignIn = holdAwsClient(services, features);
    // Must be a new array for each call, as the loop takes Regions out of it with shift.
    const others = MRAP_FAILOVER_REGIONS.filter((region) => region !== managementRegion);
    // Has no end condition, as it ends by returning or throwing. The assertion after shift holds
    // because the catch throws once others is empty. With five Regions in the list there are at
    // most five tries, us-west-2 first and then the rest in their listed order.
    for (let region = managementRegion; ; region = others.shift()!) {
      try {
        return { region, result: await ask(accountId, work, region) };
      } catch (error) {
        // Only transient errors lead to the next Region. A refusal such as AccessDenied is thrown
        // at once, and after the last Region its own error is the one reported.
        if (!isTransientTransferError(error) || !others.length) throw error;
        checkSignIn();
      }
    }
  };

  const handlers = logged<typeof multiRegionAccessPointRequests>({
    listMultiRegionAccessPoints: ({ accountId }) =>
      answerCoded('Failed to list Multi-Region Access Points', () =>
        ask(accountId, async (control, AccountId) => {
          const accessPoints = [];
          // Goes through all pages before answering, so the window gets the whole list at once.
          // AccountId is the one handed in by askS3Control, as accountId from the window may be
          // undefined.
          for await (const { AccessPoints = [] } of control.paginateListMultiRegionAccessPoints({
            AccountId,
          }))
            accessPoints.push(...AccessPoints.map((each) => describeMultiRegionAccessPoint(each, AccountId)));
          const failoverControlRegions = [...MRAP_FAILOVER_REGIONS];
          return { accountId: AccountId, managementRegion, failoverControlRegions, accessPoints };
        }),
      ),

    getMultiRegionAccessPoint({ accountId, name }) {
      const Name = trimmed(name);
      // Refused before a client is made or AWS is asked.
      if (!MRAP_NAME.test(Name)) return refuse('A valid Multi-Region Access Point name is required');
      return answerCoded('Failed to get Multi-Region Access Point topology', () =>
        ask(accountId, async (control, AccountId) => {
          const { AccessPoint } = await control.getMultiRegionAccessPoint({ AccountId, Name });
          // If AWS sends no access point, the field stays undefined instead of failing in the
          // description.
          return { accessPoint: AccessPoint && describeMultiRegionAccessPoint(AccessPoint, AccountId) };
        }),
      );
    },

    getMultiRegionAccessPointOperation({ accountId, requestTokenArn }) {
      const RequestTokenARN = trimmed(requestTokenArn);
      if (!isArn(RequestTokenARN)) return refuse('A request token ARN is required');
      return answerCoded('Failed to inspect Multi-Region Access Point operation', () =>
        ask(accountId, async (control, AccountId) => {
          const request = { AccountId, RequestTokenARN };
          const { AsyncOperation } = await control.describeMultiRegionAccessPointOperation(request);
          return { operation: AsyncOperation && describeOperation(AsyncOperation) };
        }),
      );
    },

    createMultiRegionAccessPoint: ({ accountId, confirm, ...wanted }) =>
      answerCoded('Failed to create Multi-Region Access Point', async () => {
        // Comes first, so without a confirmation neither the input is checked nor AWS asked.
        requireConfirmation(confirm, 'Explicit confirmation is required');
        return await ask(accountId, async (control, AccountId) => {
          // All four blocks are sent on creation, so the access point does not depend on defaults
          // for them.
          const PublicAccessBlock = {
            BlockPublicAcls: true,
            BlockPublicPolicy: true,
            IgnorePublicAcls: true,
            RestrictPublicBuckets: true,
          };
          // The arguments are worked out before the call, so a fault found by
          // validateMrapCreateInput throws before anything is sent.
          const { RequestTokenARN } = await control.createMultiRegionAccessPoint({
            AccountId,
            // By it, AWS knows a request that comes again as its answer was lost.
            ClientToken: randomUUID(),
            Details: { ...validateMrapCreateInput(wanted), PublicAccessBlock },
          });
          // The access point need not exist yet at this moment. The ARN is what
          // getMultiRegionAccessPointOperation takes to follow its making.
          return { requestTokenArn: RequestTokenARN };
        });
      }),

    deleteMultiRegionAccessPoint({ accountId, name, confirmation }) {
      const Name = trimmed(name);
      // The name is trimmed but the confirmation is not, so it must match to the letter. The check
      // for an empty name is needed, as an empty confirmation would otherwise match it.
      if (!Name || confirmation !== Name)
        return refuse(
          'Type the exact Multi-Region Access Point name to confirm deletion',
          'CONFIRMATION_REQUIRED',
        );
      return answerCoded('Failed to delete Multi-Region Access Point', () =>
        ask(accountId, async (control, AccountId) => {
          const deletion = { AccountId, ClientToken: randomUUID(), Details: { Name } };
          const { RequestTokenARN } = await control.deleteMultiRegionAccessPoint(deletion);
          return { requestTokenArn: RequestTokenARN };
        }),
      );
    },

    getMultiRegionAccessPointRoutes({ accountId, mrapArn }) {
      const arn = trimmed(mrapArn);
      if (!isArn(arn)) return refuse('A Multi-Region Access Point ARN is required');
      return answerCoded('Failed to load Multi-Region Access Point routes', async () => {
        const { region, result } = await askForRoutes(accountId, (control, AccountId) =>
          control.getMultiRegionAccessPointRoutes({ AccountId, Mrap: arn }),
        );
        // The ARN that was asked for stands in when the answer has none, and missing routes count
        // as an empty list.
        const { Mrap = arn, Routes = [] } = result;
        return {
          mrapArn: Mrap,
          mode: classifyMrapRouting(Routes),
          failoverControlRegion: region,
          routes: Routes.map(({ Bucket, Region, TrafficDialPercentage = 0 }) => ({
            bucket: Bucket,
            region: Region,
            trafficDialPercentage: TrafficDialPercentage,
          })),
        };
      });
    },

    updateMultiRegionAccessPointRoutes({ accountId, mrapArn, confirmation, routes }) {
      const Mrap = trimmed(mrapArn);
      if (!isArn(Mrap)) return refuse('A Multi-Region Access Point ARN is required');
      // Compared exactly, so failover in small letters is refused.
      if (confirmation !== 'FAILOVER')
        return refuse('Type FAILOVER to confirm the routing change', 'CONFIRMATION_REQUIRED');
      return answerCoded('Failed to update Multi-Region Access Point routes', async () => {
        // The work may run more than once, in one Region after another. Each run submits the same
        // routes to the same access point, so a repeat after a lost answer sets the same dials
        // again.
        const { result: RouteUpdates } = await askForRoutes(accountId, async (control, AccountId) => {
          const updates = validateMrapRoutes(routes);
          await control.submitMultiRegionAccessPointRoutes({ AccountId, Mrap, RouteUpdates: updates });
          return updates;
        });
        // The mode is worked out from the routes just submitted and not from a new read, as the
        // change may take a while to show.
        return {
          mode: classifyMrapRouting(RouteUpdates),
          convergenceExpectedMinutes: 2,
          submittedAt: new Date().toISOString(),
        };
      });
    },
  });
  registerHandlers(requests, multiRegionAccessPointRequests)(handlers);
}

/**
 * Looks only at the beginning. Whether the ARN names something that exists is left to AWS.
 */
const isArn = (text: string) => text.startsWith('arn:');
