/*
 * Ties one set of local object proxies to the window's requests and to the program's background
 * work. Requests start, stop and list proxies, while the background work can ask whether one is
 * active and stop them. Both sides use the same instance, so a proxy that a request has started
 * also counts as background work and ends with it.
 */
import { objectProxyRequests } from '@corvane/bridge/edit-in-place/objectProxy.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork } from '../../connections/index.ts';
import { answer, answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireConfirmation } from '../../requests/inputs.ts';
import { LocalObjectProxies, type ObjectProxyServices } from './localObjectProxies.ts';

/** Lets the window hand single objects to other programs on this computer. */
export function registerLocalObjectProxy(
  requests: RequestRegistry,
  { work, ...services }: ObjectProxyServices & { work: Pick<BackgroundWork, 'register'> },
): void {
  const proxies = new LocalObjectProxies(services);
  const stopAll = () => proxies.stopAllLocalObjectProxies();
  work.register({
    name: 'localObjectProxy',
    stop: stopAll,
    isActive: () => proxies.hasActiveLocalObjectProxy(),
    onIdentityChanged: () => proxies.stopOutdated(),
    describeWork: () =>
      proxies.hasActiveLocalObjectProxy() ? { phrase: 'a local object proxy', rank: 8 } : undefined,
    suspend: stopAll,
  });
  registerHandlers(
    requests,
    objectProxyRequests,
  )({
    localObjectProxyStart: (input, { frame }) =>
      answerCoded('Could not start local object proxy', () => {
        requireConfirmation(input?.confirm, 'Explicit confirmation is required');
        return proxies.startLocalObjectProxy(input, frame);
      }),
    localObjectProxyStop: (input) =>
      answer('Could not stop local object proxy', async () => {
        // A request with no input becomes an empty object, so it fails at the confirmation below
        // and not while it is taken apart.
        const { proxyId, confirm } = input ?? {};
        const asked = confirm === true && isFilled(proxyId);
        requireConfirmation(asked, 'Explicit confirmation and proxy ID are required');
        // Awaited, so that the reply does not report success before the stop has finished.
        await proxies.stopLocalObjectProxy(proxyId);
        return {};
      }),
    localObjectProxyStatus: () => ({ success: true, proxies: proxies.list() }),
  });
}
