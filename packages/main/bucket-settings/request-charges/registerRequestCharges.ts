import {
  GetBucketAccelerateConfigurationCommand,
  GetBucketRequestPaymentCommand,
  PutBucketAccelerateConfigurationCommand,
  PutBucketRequestPaymentCommand,
} from '@aws-sdk/client-s3';
import { requestChargeRequests } from '@corvane/bridge/bucket-settings/requestCharges.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded, refuse } from '../../answer.ts';
import { registerHandlers } from '../../bridge.ts';
import { holdClient } from '../../connections/index.ts';
import { requireInput } from '../../inputs.ts';
import { logged } from '../../loggedHandlers.ts';
import { refuseListOrPage } from '../../refuseReply.ts';
import type { BucketSettingsServices } from '../services.ts';

/** Answers the window's requests for Transfer Acceleration, and for who pays for requests to a bucket. */
export function registerRequestCharges(requests: RequestRegistry, services: BucketSettingsServices): void {
  const { clients } = services;
  const client = () => holdClient(services)();

  const handlers = logged<typeof requestChargeRequests>({
    getBucketAccelerateConfiguration: ({ bucketName }) =>
      answerCoded('Failed to get acceleration config', async () => {
        const get = new GetBucketAccelerateConfigurationCommand({ Bucket: bucketName });
        get.middlewareStack.use(refuseListOrPage());
        const { Status } = await client().send(get);
        return { status: Status || 'Suspended' };
      }),

    putBucketAccelerateConfiguration: ({ bucketName, status }) =>
      answerCoded('Failed to set acceleration config', async () => {
        requireInput(
          !String(bucketName).includes('.'),
          "Transfer Acceleration is not supported for bucket names containing dots ('.'). Please use a bucket name without dots.",
          'InvalidBucketName',
        );
        await client().send(
          new PutBucketAccelerateConfigurationCommand({
            Bucket: bucketName,
            AccelerateConfiguration: { Status: status },
          }),
        );
        return {};
      }),

    getBucketRequestPayment: ({ bucketName }) =>
      answerCoded('Failed to get request payment config', async () => {
        const get = new GetBucketRequestPaymentCommand({ Bucket: bucketName });
        get.middlewareStack.use(refuseListOrPage());
        const { Payer } = await client().send(get);
        return { payer: Payer || 'BucketOwner' };
      }),

    putBucketRequestPayment: ({ bucketName, payer }) =>
      answerCoded('Failed to set request payment config', async () => {
        const isPayer = payer === 'Requester' || payer === 'BucketOwner';
        requireInput(isPayer, 'Invalid payer (must be Requester or BucketOwner)', 'InvalidArgument');
        await client().send(
          new PutBucketRequestPaymentCommand({
            Bucket: bucketName,
            RequestPaymentConfiguration: { Payer: payer },
          }),
        );
        return {};
      }),

    getRequesterPaysAcceptance: ({ bucketName }) => ({
      success: true,
      accepted: clients.isRequesterPaysAccepted(bucketName),
    }),

    setRequesterPaysAcceptance: ({ bucketName, accepted }) => {
      if (typeof bucketName !== 'string' || !bucketName) return refuse('bucketName is required');
      if (typeof accepted !== 'boolean') return refuse('accepted must be a boolean');
      clients.setRequesterPaysAccepted(bucketName, accepted);
      return { success: true, accepted };
    },
  });
  registerHandlers(requests, requestChargeRequests)(handlers);
}
