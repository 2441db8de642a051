/*
 * Runs the test, mount and unmount of servers through one shared runner, which records what is
 * busy, then the outcome, then reads the list of mounts again. Test and mount also pass through a
 * helper that can stop to ask about an unknown host key and repeat the request with it. The state
 * of the last action is separate from the list of drives, so clearing one leaves the other as it
 * was.
 */
import {
  protocolNames,
  type RemoteEntry,
  type ServerMount,
  type ServerRequest,
  type UnsentToServer,
} from '@corvane/bridge/mounted-drive/servers.ts';
import { useCallback, useEffect, useState } from 'react';
import { answerOf, RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { askToConfirm } from '../../ui/index.ts';

/** What runs, and how the last of it has ended. */
interface State {
  busy?: 'test' | 'mount' | 'stop' | undefined;
  error?: string;
  message?: string;
  entries?: RemoteEntry[];
  /** A drive with files that are still on their way. */
  waiting?: string;
}

/** The servers that are drives of this computer, and what can be done with them, one thing at a time. */
export function useServers(isOpen: boolean) {
  const [state, setState] = useState<State>({});
  const [isReady, setReady] = useState<boolean>();
  const [drives, setDrives] = useState<{ mounts: ServerMount[]; unsent: UnsentToServer[] }>();

  const refresh = useCallback(async () => {
    const [needed, status] = await Promise.all([
      api.externalProtocolPrerequisites(),
      api.externalProtocolStatus(),
    ]);
    setReady(needed.ready);
    setDrives(status);
  }, []);
  useEffect(() => {
    // A failed lookup leaves the earlier values standing. Closing drops the outcome and the listed
    // entries, but not the mounts already read.
    if (isOpen) refresh().catch(() => {});
    else setState({});
  }, [isOpen, refresh]);

  const work = useSingleFlight(
    async (busy: State['busy'], otherwise: string, action: () => Promise<State>, mountPath?: string) => {
      // A new test drops the entries of the previous one, while mounting and stopping keep them in
      // view. Error, message and waiting are left out here, which clears them.
      setState(({ entries }) => ({ busy, ...(busy !== 'test' && entries && { entries }) }));
      try {
        const outcome = await action();
        // The state is built anew without busy, which ends the busy display. The outcome is spread
        // last, so entries from a test win over the kept ones.
        setState(({ entries }) => ({ ...(entries && { entries }), ...outcome }));
      } catch (error) {
        // This code marks the mount path as waiting, but just for callers that passed a path,
        // which unmount does and mount does not.
        const isWaiting = error instanceof RequestFailure && error.code === 'UPLOADS_PENDING';
        setState(({ entries }) => ({
          ...(entries && { entries }),
          error: messageOf(error, otherwise),
          ...(isWaiting && mountPath && { waiting: mountPath }),
        }));
      }
      // Runs after failures too, since a failed action may still have changed what is mounted. Its
      // own error is swallowed so that it can't replace the outcome set above.
      await refresh().catch(() => {});
    },
  );

  return {
    ...state,
    ...{ isReady, mounts: drives?.mounts ?? [], unsent: drives?.unsent ?? [] },
    fail: (error: string) => setState((before) => ({ ...before, error })),
    forget: () => setState({}),
    test: (server: ServerRequest) =>
      work.run('test', 'Connection test failed', async () => {
        const { label, entries } = await withKnownKey(server, (known) =>
          answerOf(api.externalProtocolTest(known)),
        );
        return { entries, message: `Connected to ${label}. Credentials remain in memory only.` };
      }),
    mount: (server: ServerRequest, mountPath: string, readOnly: boolean, onMounted: () => void) =>
      work.run('mount', 'Protocol mount failed', async () => {
        await withKnownKey(server, (known) =>
          answerOf(api.externalProtocolStart({ ...known, mountPath, readOnly, confirm: true })),
        );
        onMounted();
        return { message: `${protocolNames[server.protocol].toUpperCase()} mounted at ${mountPath}.` };
      }),
    unmount: (mountPath: string, force: boolean) =>
      work.run(
        'stop',
        'Unmount failed',
        async () => {
          const { pendingUploads } = await answerOf(
            api.externalProtocolStop({ mountPath, force, confirm: true }),
          );
          // With 1 pending upload the text reads "1 unsent file stays", with 3 "3 unsent files
          // stay", and with 0 nothing is added.
          const kept =
            pendingUploads > 0
              ? ` ${pendingUploads} unsent ${pendingUploads === 1 ? 'file stays' : 'files stay'} on this computer until you mount it again.`
              : '';
          return { message: `Unmounted ${mountPath}.${kept}` };
        },
        mountPath,
      ),
  };
}

/** Asks the user about a server that nobody knows yet, and goes on when they agree. */
async function withKnownKey<Reply>(
  server: ServerRequest,
  request: (server: ServerRequest) => Promise<Reply>,
): Promise<Reply> {
  try {
    return await request(server);
  } catch (error) {
    // Any other error becomes an empty object here, so it has no host key and is thrown on
    // unchanged.
    const { hostKey } = (error instanceof RequestFailure ? error.reply : {}) as { hostKey?: string };
    if (!hostKey) throw error;
    const isAgreed = await askToConfirm({
      title: 'Trust this server?',
      message: messageOf(error, ''),
      confirmLabel: 'Trust it',
    });
    // Refusing throws the first error again, so the caller reports it as an ordinary failure.
    if (!isAgreed) throw error;
    // The key goes along with this one repeat. A second failure leaves the function without
    // another question, so there is no loop.
    return await request({ ...server, hostKey });
  }
}
