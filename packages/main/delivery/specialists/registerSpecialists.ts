/*
 * Connects three bridge requests to the functions that list, create and promote. Each handler goes
 * through ask, which supplies the CloudFront client, and turns errors into replies, so that the
 * window gets a coded answer rather than a rejection.
 */
import { specialistRequests } from '@corvane/bridge/delivery/specialistResources.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { AskCloudFront } from '../cloudfront/askCloudFront.ts';
import { createResource } from './createResource.ts';
import { listResources } from './listResources.ts';
import { promoteStaging } from './promoteStaging.ts';

const otherwise = 'Unknown CloudFront error';

/** Lets the window work with what distributions share, and with staging distributions. */
export function registerSpecialists(requests: RequestRegistry, ask: AskCloudFront): void {
  const handlers = logged<typeof specialistRequests>({
    // Refusals of single categories are already part of the reply from listResources. This catch
    // is for what fails outside them, such as ask itself rejecting.
    listCloudFrontSpecialistResources: () =>
      ask(listResources).catch((error: unknown) => failureOf(error, otherwise)),
    // The data from the window is passed on unchecked here, because createResource validates it,
    // confirmation included.
    createCloudFrontSpecialistResource: (wanted) =>
      answerCoded(otherwise, () => ask((cloudFront) => createResource(cloudFront, wanted))),
    promoteCloudFrontStagingDistribution: (wanted) =>
      answerCoded(otherwise, () => ask((cloudFront) => promoteStaging(cloudFront, wanted))),
  });
  registerHandlers(requests, specialistRequests)(handlers);
}
