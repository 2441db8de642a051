/*
 * Answers the two requests for a bucket's default encryption. Reading goes through answerCoded,
 * which is given just the encryption. Changing has its own try, because changeDefaultEncryption
 * already returns a whole reply, which may be a warning or a refusal, and only what it throws has
 * to be turned into one.
 */
import { encryptionRequests } from '@corvane/bridge/bucket-settings/encryption.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireBucketName, requireConfirmation } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import type { BucketSettingsServices } from '../services.ts';
import { changeDefaultEncryption, readDefaultEncryption } from './defaultEncryption.ts';
import { readEncryptionChoice } from './encryptionChoice.ts';

/** Answers the window's requests for how a bucket encrypts what comes without a wish of its own. */
export function registerEncryption(requests: RequestRegistry, services: BucketSettingsServices): void {
  const handlers = logged<typeof encryptionRequests>({
    getBucketEncryption: ({ bucketName }) =>
      answerCoded('Failed to read default encryption', async () => {
        requireBucketName(bucketName);
        return { encryption: await readDefaultEncryption(holdClient(services)(), bucketName) };
      }),

    async putBucketEncryption({ bucketName, confirm, encryption }) {
      try {
        requireBucketName(bucketName);
        requireConfirmation(confirm, 'Review and confirm the default-encryption change first');
        // Read before a client is held or a turn awaited, so a wrong choice sends nothing to S3.
        const chosen = readEncryptionChoice(encryption);
        // Held before waiting for the turn, so the change belongs to whoever asked for it, and
        // fails if somebody else has signed in meanwhile.
        const client = holdClient(services);
        // Two changes of one bucket must not mix: the second would write back a rule that it read
        // before the first was done.
        return await inTurn('encryption', { bucketName }, () =>
          changeDefaultEncryption(client, bucketName, chosen),
        );
      } catch (error) {
        return failureOf(error, 'Failed to set default encryption');
      }
    },
  });
  registerHandlers(requests, encryptionRequests)(handlers);
}
