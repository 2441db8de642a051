/*
 * Connects the window's annotation requests to the S3 calls. Each handler is made by `handle`,
 * which gives the work a client getter and turns what comes of it into an answer: the fields of
 * the result beside `success: true`, or what `annotationFailure` makes of the error and the name
 * of the right. Writing and deleting check the confirmation first, then the object, the condition
 * and the name, before S3 is asked.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { annotationRequests } from '@corvane/bridge/bucket-settings/annotations.ts';
import type { Answer } from '@corvane/bridge/failure.ts';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireConfirmation } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import type { BucketSettingsServices } from '../services.ts';
import { annotationFailure } from './annotationFailure.ts';
import { deleteAnnotation, listAnnotations, readAnnotation, writeAnnotation } from './annotations.ts';
import { conditionOf, nameOf, newNameOf, payloadOf, targetOf } from './inputs.ts';

/** Answers the window's requests for the named texts beside an object. */
export function registerAnnotations(requests: RequestRegistry, services: BucketSettingsServices): void {
  /** Handles a request that needs the right of that name at S3. */
  const handle =
    <Input extends VersionedAddress, Result extends object>(
      right: string,
      work: (client: () => S3Client, input: Input) => Promise<Result>,
    ) =>
    async (input: Input): Promise<Answer<Result>> => {
      try {
        // The await has to stay inside the try: a bare returned promise would reject past the
        // catch. Input checks that throw inside `work` end up there as well.
        return { success: true, ...(await work(holdAwsClient(services, 'S3 Annotations'), input)) };
      } catch (error) {
        return annotationFailure(error, right);
      }
    };

  const handlers = logged<typeof annotationRequests>({
    objectAnnotationsList: handle('ListObjectAnnotations', (client, input) =>
      listAnnotations(client, targetOf(input), input.prefix),
    ),
    objectAnnotationsGet: handle('GetObjectAnnotation', (client, input) =>
      readAnnotation(client(), { ...targetOf(input), AnnotationName: nameOf(input) }),
    ),
    objectAnnotationsPut: handle('PutObjectAnnotation', (client, input) => {
      requireConfirmation(input.confirm, 'Review and confirm the annotation before saving');
      // A blank ETag adds no `ObjectIfMatch` at all, so the write is then unconditional.
      const target = { ...targetOf(input), ...conditionOf(input), AnnotationName: newNameOf(input) };
      // The text is checked last, so a request with both a bad name and a bad text is told of the
      // name.
      return writeAnnotation(client, target, payloadOf(input));
    }),
    objectAnnotationsDelete: handle('DeleteObjectAnnotation', async (client, input) => {
      requireConfirmation(input.confirm, 'Confirm before deleting the annotation');
      // `nameOf` and not `newNameOf`, so that an annotation called "s3 review", which could not be
      // written here, can still be deleted.
      const target = { ...targetOf(input), ...conditionOf(input), AnnotationName: nameOf(input) };
      await deleteAnnotation(client, target);
      // `handle` spreads the result, so an empty object makes the answer just `{ success: true }`.
      return {};
    }),
  });
  registerHandlers(requests, annotationRequests)(handlers);
}
