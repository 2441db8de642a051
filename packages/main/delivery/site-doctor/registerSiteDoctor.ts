/*
 * Connects the window's two requests, to diagnose a site and to apply a fix, with the code that
 * does the work. A diagnosis reads the site anew each time and passes the result straight on, so
 * nothing is kept between requests. Applying a fix gets the same access to CloudFront and the
 * other services.
 */
import type { CloudFront } from '@aws-sdk/client-cloudfront';
import { siteDoctorRequests } from '@corvane/bridge/delivery/siteDoctor.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { QueryServices } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { AskCloudFront } from '../cloudfront/askCloudFront.ts';
import { requireDistributionId } from '../cloudfront/distributions.ts';
import { applyFix } from './applyFix.ts';
import { diagnose } from './diagnose.ts';
import { readSite } from './readSite.ts';

/** Lets the window find out and mend what is wrong with a site behind CloudFront. */
export function registerSiteDoctor(
  requests: RequestRegistry,
  ask: AskCloudFront,
  services: QueryServices,
): void {
  const handlers = logged<typeof siteDoctorRequests>({
    cloudFrontDoctorDiagnose: ({ distributionId }) =>
      answerCoded('Unknown CloudFront error', () =>
        ask(async (cloudFront: CloudFront) => {
          // The id comes from the window, so it is checked before any request to AWS is made with
          // it.
          requireDistributionId(distributionId);
          return diagnose(await readSite(cloudFront, services, distributionId));
        }),
      ),
    cloudFrontDoctorApplyFix: (wanted) => applyFix(ask, services, wanted),
  });
  registerHandlers(requests, siteDoctorRequests)(handlers);
}
