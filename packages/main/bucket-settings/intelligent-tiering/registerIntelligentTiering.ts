/*
 * Connects the window's requests to list, put and delete Intelligent-Tiering configurations with
 * the functions that talk to S3. Each handler checks its input first and only then takes a client,
 * so bad input is refused without a request being sent. The checks and the work both run inside
 * `answerCoded`, where a thrown error becomes the reply with its code. What the window sends is
 * put into the form of S3 by `readTieringChoice`, and `toConfiguration` does the reverse for the
 * list.
 */
import type { IntelligentTieringConfiguration as S3Configuration } from '@aws-sdk/client-s3';
import {
  type IntelligentTieringConfiguration,
  intelligentTieringRequests,
} from '@corvane/bridge/bucket-settings/intelligentTiering.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireBucketName, requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import type { BucketSettingsServices } from '../services.ts';
import { describeFilter } from '../settingFilter.ts';
import { readTieringChoice } from './tieringChoice.ts';
import {
  deleteTieringConfiguration,
  listTieringConfigurations,
  putTieringConfiguration,
} from './tieringConfigurations.ts';

/** Answers the window's requests for when Intelligent-Tiering archives the objects of a bucket. */
export function registerIntelligentTiering(
  requests: RequestRegistry,
  services: BucketSettingsServices,
): void {
  // Called for each request and not once at registration, so that the check for a custom endpoint
  // applies to the connection in use at that time.
  const takeClient = () => holdAwsClient(services, 'Intelligent-Tiering configurations');

  const handlers = logged<typeof intelligentTieringRequests>({
    listBucketIntelligentTieringConfigurations: ({ bucketName }) =>
      answerCoded('Failed to list IT configs', async () => {
        // Comes before `requireBucketName` so that a blank name gets this message.
        requireInput(isFilled(bucketName), 'Bucket name is required', 'ValidationError');
        requireBucketName(bucketName);
        const found = await listTieringConfigurations(takeClient(), bucketName);
        return { configurations: found.map(toConfiguration) };
      }),

    putBucketIntelligentTieringConfiguration: ({ bucketName, id, configuration }) =>
      answerCoded('Failed to set IT config', async () => {
        requireNames(bucketName, id);
        const chosen = readTieringChoice(configuration);
        // The id is taken from the request alone, as `readTieringChoice` returns none that could
        // replace it.
        await putTieringConfiguration(takeClient(), bucketName, { Id: id, ...chosen });
        return {};
      }),

    deleteBucketIntelligentTieringConfiguration: ({ bucketName, id, confirm }) =>
      answerCoded('Failed to delete IT config', async () => {
        // Asked before the names are looked at, so an unconfirmed deletion is reported as such
        // even if a name is missing too.
        requireConfirmation(confirm, 'Confirm deletion of the Intelligent-Tiering configuration');
        requireNames(bucketName, id);
        await deleteTieringConfiguration(takeClient(), bucketName, id);
        return {};
      }),
  });
  registerHandlers(requests, intelligentTieringRequests)(handlers);
}

function requireNames(bucketName: unknown, id: unknown): void {
  const areFilled = isFilled(bucketName) && isFilled(id);
  requireInput(areFilled, 'Bucket name and configuration ID are required', 'ValidationError');
  requireBucketName(bucketName);
}

/**
 * A configuration without tiers gets an empty list, so its reader can go through `tierings`
 * without a check. One without a filter applies to the whole bucket and keeps `filter` undefined.
 */
function toConfiguration({ Id, Status, Filter, Tierings }: S3Configuration): IntelligentTieringConfiguration {
  return {
    id: Id!,
    status: Status!,
    filter: Filter && describeFilter(Filter),
    tierings: (Tierings ?? []).map(({ AccessTier, Days }) => ({ accessTier: AccessTier!, days: Days! })),
  };
}
