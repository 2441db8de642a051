/*
 * Reads and changes two settings that a bucket has on the server, and one consent that `clients`
 * keeps. Both server settings go the same way: the put is handed to replaceSetting along with a
 * check that reads the setting back, and that check shares its reader with the get handler. The
 * consent handlers hold no client and answer at once.
 */
import {
  GetBucketAccelerateConfigurationCommand,
  GetBucketRequestPaymentCommand,
  PutBucketAccelerateConfigurationCommand,
  PutBucketRequestPaymentCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import {
  type Acceleration,
  type Payer,
  requestChargeRequests,
} from '@corvane/bridge/bucket-settings/requestCharges.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded, refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { refuseListOrPage } from '../../s3/settings/refuseReply.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import type { BucketSettingsServices } from '../services.ts';

const otherwise = 'The server has not taken over this setting.';

/** Answers the window's requests for Transfer Acceleration, and for who pays for requests to a bucket. */
export function registerRequestCharges(requests: RequestRegistry, services: BucketSettingsServices): void {
  const { clients } = services;

  const handlers = logged<typeof requestChargeRequests>({
    getBucketAccelerateConfiguration: ({ bucketName }) =>
      answerCoded('Failed to get acceleration config', async () => ({
        status: await readAcceleration(holdClient(services)(), bucketName),
      })),

    putBucketAccelerateConfiguration: ({ bucketName, status }) =>
      answerCoded('Failed to set acceleration config', async () => {
        // Refused before a client is held, and for turning acceleration off too. String() keeps a
        // name that is not text from failing on `includes`.
        requireInput(
          !String(bucketName).includes('.'),
          "Transfer Acceleration is not supported for bucket names containing dots ('.'). Please use a bucket name without dots.",
          'InvalidBucketName',
        );
        const client = holdClient(services);
        const put = new PutBucketAccelerateConfigurationCommand({
          Bucket: bucketName,
          AccelerateConfiguration: { Status: status },
        });
        // The check goes by what readAcceleration returns, where a missing status is 'Suspended'.
        // Turning off what was never on therefore counts as made.
        await replaceSetting(client, put, {
          isMade: async () => (await readAcceleration(client(), bucketName)) === status,
          otherwise,
        });
        return {};
      }),

    getBucketRequestPayment: ({ bucketName }) =>
      answerCoded('Failed to get request payment config', async () => ({
        payer: await readPayer(holdClient(services)(), bucketName),
      })),

    putBucketRequestPayment: ({ bucketName, payer }) =>
      answerCoded('Failed to set request payment config', async () => {
        // The comparison is exact, so 'requester' in lower case is refused.
        const isPayer = payer === 'Requester' || payer === 'BucketOwner';
        requireInput(isPayer, 'Invalid payer (must be Requester or BucketOwner)', 'InvalidArgument');
        const client = holdClient(services);
        const put = new PutBucketRequestPaymentCommand({
          Bucket: bucketName,
          RequestPaymentConfiguration: { Payer: payer },
        });
        // Reading the payer back tells a put that took effect from one that was merely answered.
        await replaceSetting(client, put, {
          isMade: async () => (await readPayer(client(), bucketName)) === payer,
          otherwise,
        });
        return {};
      }),

    // Tells whether charges are accepted for this bucket, which is apart from who pays according
    // to the bucket itself.
    getRequesterPaysAcceptance: ({ bucketName }) => ({
      success: true,
      accepted: clients.isRequesterPaysAccepted(bucketName),
    }),

    setRequesterPaysAcceptance: ({ bucketName, accepted }) => {
      if (typeof bucketName !== 'string' || !bucketName) return refuse('bucketName is required');
      // A string such as 'false' is truthy and could otherwise pass for consent.
      if (typeof accepted !== 'boolean') return refuse('accepted must be a boolean');
      clients.setRequesterPaysAccepted(bucketName, accepted);
      return { success: true, accepted };
    },
  });
  registerHandlers(requests, requestChargeRequests)(handlers);
}

async function readAcceleration(client: S3Client, bucketName: string): Promise<Acceleration> {
  const get = new GetBucketAccelerateConfigurationCommand({ Bucket: bucketName });
  // Added to the stack of this one command, so other requests of the client are not affected. A
  // list of objects has no Status and would otherwise read as 'Suspended'.
  get.middlewareStack.use(refuseListOrPage());
  const { Status } = await client.send(get);
  // S3 sends no status for a bucket whose acceleration was never set.
  return Status || 'Suspended';
}

async function readPayer(client: S3Client, bucketName: string): Promise<Payer> {
  const get = new GetBucketRequestPaymentCommand({ Bucket: bucketName });
  // Needed for the same reason as above: a reply of another kind has no Payer and would read as
  // 'BucketOwner'.
  get.middlewareStack.use(refuseListOrPage());
  const { Payer } = await client.send(get);
  // The owner pays unless S3 has been told otherwise, so a reply without a payer means the same.
  return Payer || 'BucketOwner';
}
