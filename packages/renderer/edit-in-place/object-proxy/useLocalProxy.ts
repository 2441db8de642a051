import type { ProxyRequest, StartedProxy } from '@corvane/bridge/edit-in-place/objectProxy.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useCallback, useEffect, useRef, useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';

/** How often to look whether it still runs, in milliseconds. */
const checkInterval = 5000;

interface State {
  proxy?: StartedProxy;
  /** Why there is none any more. */
  ending?: string;
  error?: string;
  /** The user has asked for it, and goes on here with the keyboard. */
  isAwaited?: boolean;
}

/**
 * Starts and stops a proxy for an object, after the review of costs and permissions. It ends when the object is left:
 * with `isOpen`, with a change to another object, or with the component.
 */
export function useLocalProxy({ bucketName: bucket, key }: ObjectAddress, isOpen: boolean) {
  const [state, setState] = useState<State>({});
  const { proxy } = state;
  /** Why the last program that asked for the object got nothing. */
  const [failure, setFailure] = useState<string>();

  /** Whether the object has not been left since the last start began. */
  const isWanted = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of any of them leaves the object.
  useEffect(
    () => () => {
      isWanted.current = false;
      setState({});
    },
    [bucket, key, isOpen],
  );

  /** Says what has become of a proxy, unless something else has meanwhile. */
  const change = useCallback(
    (of: StartedProxy, next: State) => setState((current) => (current.proxy === of ? next : current)),
    [],
  );

  const ask = useChange({
    async request(request: ProxyRequest) {
      if (!isWanted.current) throw new ReviewDeclined('The object was left during the review');
      return await api.localObjectProxyStart({ ...request, confirm: true });
    },
    reason: 'Could not start local proxy',
    name: 'Local object proxy',
    review: ({ ttlMinutes, allowCors }) => ({
      operation: 's3-download',
      resource: `s3://${bucket}/${key}`,
      permissions: ['s3:GetObject'],
      details: [
        `Starts a read-only HTTP server bound only to 127.0.0.1 for ${ttlMinutes} minutes.`,
        'A random 256-bit URL token is required for every request. AWS credentials are never returned to the browser or proxy client.',
        allowCors
          ? 'CORS is enabled for any local web origin; treat the proxy URL as a bearer secret.'
          : 'CORS is disabled. Range requests remain available for local media and developer tools.',
      ],
    }),
  });

  const start = useSingleFlight(async (options: Pick<ProxyRequest, 'ttlMinutes' | 'allowCors'>) => {
    isWanted.current = true;
    try {
      const started = await ask({ bucket, key, ...options });
      if (isWanted.current) setState({ proxy: started, isAwaited: true });
      else await stopProxy(started);
    } catch (error) {
      if (!isWanted.current) return;
      const isDeclined = error instanceof ReviewDeclined;
      setState({
        isAwaited: true,
        ...(!isDeclined && { error: messageOf(error, 'Could not start local proxy') }),
      });
    }
  });

  const stop = useSingleFlight(async () => {
    if (!proxy) return;
    try {
      await stopProxy(proxy);
      change(proxy, { isAwaited: true, ending: 'The local proxy has stopped; its URL no longer works.' });
    } catch (error) {
      change(proxy, { proxy, error: messageOf(error, 'Could not stop local proxy') });
    }
  });

  useEffect(() => {
    if (!proxy) return;
    const check = async () => {
      const { proxies } = await api.localObjectProxyStatus();
      const running = proxies.find(({ proxyId }) => proxyId === proxy.proxyId);
      if (running) return setFailure(running.failure);
      change(proxy, { ending: 'The local proxy has stopped (the AWS profile changed or it expired).' });
    };
    const checks = setInterval(() => check().catch(() => {}), checkInterval);
    const end = setTimeout(
      () => change(proxy, { ending: 'The local proxy expired and has stopped.' }),
      Date.parse(proxy.expiresAt) - Date.now(),
    );
    return () => {
      clearInterval(checks);
      clearTimeout(end);
      setFailure(undefined);
      stopProxy(proxy).catch(() => {});
    };
  }, [proxy, change]);

  return { state, failure, start, stop };
}

/** Does nothing when it has stopped already. */
function stopProxy({ proxyId }: StartedProxy) {
  return answerOf(api.localObjectProxyStop({ proxyId, confirm: true }));
}
