/*
 * Ties two requests of the window to the clipboard and to the check of a link's target. The
 * handlers keep no state of their own: for each check they pass on two ways to get a client, one
 * from the session and one from a saved account.
 */
import { deepLinkRequests } from '@corvane/bridge/app/deepLinks.ts';
import { parseCorvaneDeepLink } from '@corvane/bridge/app/linkAddress.ts';
import type { Shell } from '@corvane/shell';
import {
  type AccountClients,
  holdClient,
  type S3ClientManager,
  type SignedIn,
} from '../../connections/index.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { writeClipboardText } from '../writeClipboardText.ts';
import { checkDeepLinkTarget } from './checkDeepLinkTarget.ts';

interface DeepLinkServices extends SignedIn {
  clients: Pick<S3ClientManager, 'getClient' | 'regionOf'>;
  accountClients: Pick<AccountClients, 'createS3ClientForAccount'>;
}

/** Answers the window's requests to copy links into the program, and to look at where one leads. */
export function registerDeepLinks(
  { requests, clipboard }: Pick<Shell, 'requests' | 'clipboard'>,
  services: DeepLinkServices,
): void {
  const { clients, accountClients } = services;
  registerHandlers(
    requests,
    deepLinkRequests,
  )({
    async copyCorvaneDeepLink(link) {
      // The parsed link serves only as a yes or no; the text itself is copied, so its spelling
      // stays.
      if (!parseCorvaneDeepLink(link)) throw new Error('Invalid Corvane link');
      await writeClipboardText(clipboard, link);
    },
    checkMireloLinkTarget: (target) =>
      checkDeepLinkTarget(target, {
        // An empty region counts as none, and then the region comes from the bucket's name.
        getSessionClient: ({ region, bucket }) => holdClient(services)(region || clients.regionOf(bucket)),
        createAccountClient: accountClients.createS3ClientForAccount.bind(accountClients),
      }),
  });
}
