import { ListBucketsCommand, S3Client } from '@aws-sdk/client-s3';
import { connectionRequests } from '@corvane/bridge/connections/requests.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandler } from '../bridge.ts';
import type { Session } from './session.ts';

/** Answers the window's requests about the signed-in connection. */
export function registerConnections(requests: RequestRegistry, session: Session): void {
  if (process.env.CORVANE_DEMO_SESSION) installDemoSession(session);

  registerHandler(
    requests,
    connectionRequests.refreshBuckets,
  )(async () => {
    if (!session.s3) return { success: false, error: 'No active AWS session.' };
    try {
      const { Buckets = [] } = await session.s3.send(new ListBucketsCommand());
      return { success: true, buckets: Buckets.flatMap(({ Name }) => Name || []) };
    } catch (error) {
      return {
        success: false,
        error: (error instanceof Error && error.message) || 'Unable to refresh buckets.',
      };
    }
  });
}

/** The session of `npm run demo`, which takes its server, keys and Region from the environment. */
function installDemoSession(session: Session): void {
  session.s3 = new S3Client({ forcePathStyle: true });
  session.currentProfileName = 'demo';
}
