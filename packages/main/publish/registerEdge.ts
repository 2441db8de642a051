/*
 * Answers the window's requests about private delivery and logs. Signing and key choice are tied
 * together by a set of file paths: the dialog adds to it, and `signDelivery` is given a test
 * against it. Calls to CloudFront go through `ask`, and each handler is wrapped by `answerCoded`
 * with its own message for failures.
 */
import { edgeRequests } from '@corvane/bridge/publish/edge.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../connections/index.ts';
import { permitted, requireDistributionId } from '../delivery/index.ts';
import { answerCoded } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { fetchLogs } from './logs/fetchLogs.ts';
import type { PublishServices } from './publishServices.ts';
import { listKeyGroups } from './signing/keyGroups.ts';
import { signDelivery } from './signing/signDelivery.ts';

const { zavuDeliveryChoosePrivateKey, zavuDeliveryFetchLogs, zavuDeliverySign, zavuEdgeListKeyGroups } =
  edgeRequests;

/** Answers what the window asks of CloudFront's logs, and signs for paths that are not for everybody. */
export function registerEdge(
  requests: RequestRegistry,
  services: Pick<PublishServices, 'ask' | 'clients' | 'identity' | 'shell' | 'getMainWindow'>,
): void {
  const { ask, shell, getMainWindow } = services;
  /** The window cannot name any other file. */
  const chosenKeys = new Set<string>();
  const topic = {
    zavuDeliveryChoosePrivateKey,
    zavuDeliveryFetchLogs,
    zavuDeliverySign,
    zavuEdgeListKeyGroups,
  };
  const handlers = logged<typeof topic>({
    zavuDeliveryChoosePrivateKey: () =>
      answerCoded('Could not open the file dialog', async () => {
        const parent = getMainWindow();
        if (!parent) throw new Error('No browser window available');
        const title = 'Choose your private key';
        const chosen = await shell.dialogs.showOpenDialog({ parent, title, select: 'file' });
        // Leaves before the set is touched; keys chosen earlier remain usable.
        if (chosen.canceled) return { file: undefined };
        const [file] = chosen.paths;
        chosenKeys.add(file!);
        return { file };
      }),
    zavuDeliverySign: (wish) =>
      answerCoded('The link could not be signed', () =>
        ask((cloudFront) => signDelivery(cloudFront, wish, (file) => chosenKeys.has(file))),
      ),
    zavuEdgeListKeyGroups: () =>
      answerCoded('The key groups could not be listed', async () => ({
        keyGroups: await ask(listKeyGroups),
      })),
    zavuDeliveryFetchLogs: ({ distributionId }) =>
      answerCoded('The logs could not be read', async () => {
        // Comes first, so that an unfit id is refused before AWS is asked.
        requireDistributionId(distributionId);
        const client = holdClient(services);
        // The place of the logs is read from the distribution on each request and not taken from
        // the window, so changed logging settings count at once.
        const { DistributionConfig } = await ask((cloudFront) =>
          permitted('cloudfront:GetDistributionConfig', () =>
            cloudFront.getDistributionConfig({ Id: distributionId }),
          ),
        );
        return await fetchLogs(client, distributionId, DistributionConfig?.Logging);
      }),
  });
  registerHandlers(requests, topic)(handlers);
}
