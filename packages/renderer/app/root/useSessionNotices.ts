import type { InvalidCredentials } from '@corvane/bridge/connections/requests.ts';
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import {
  connectionKey,
  credentialsStore,
  openAuthDoctor,
  requestProfileAuthentication,
  savedAccountsStore,
  untilSessionSettles,
} from '../../connections/index.ts';
import { useToast } from '../../ui/index.ts';

const shownFor = 10_000;
/** Requests that run side by side are all refused at once. */
const quietFor = 2_000;

/** Says when the session's credentials expire soon, and leads to a new sign-in when they were rejected. */
export function useSessionNotices(): void {
  const { push } = useToast();
  const accessKeyId = useStore(credentialsStore, (state) => state.accessKeyId);
  const account = useStore(savedAccountsStore, (state) => state.getActiveAccount());
  const { id, expiresAt } = account ?? {};
  const rejectedAt = useRef(Number.NEGATIVE_INFINITY);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each session is warned of once, and these tell sessions apart
  useEffect(() => {
    let warned = false;

    const warn = ({ reason }: InvalidCredentials) => {
      if (warned) return;
      warned = true;
      push({
        variant: 'warning',
        title: 'Session expires soon',
        message: `${sentence(reason || "The AWS session couldn't be refreshed automatically.")} Sign in again before it expires to keep working.`,
        duration: shownFor,
      });
    };
    const reject = async () => {
      if (performance.now() - rejectedAt.current < quietFor) return;
      rejectedAt.current = performance.now();
      console.warn('[App] The session credentials were rejected.');
      // An account that the user is just leaving needs no new sign-in.
      const connection = connectionKey();
      await untilSessionSettles();
      if (connectionKey() !== connection) return;
      const active = savedAccountsStore.getState().getActiveAccount();
      if (active && active.authMethod !== 'accessKey') {
        requestProfileAuthentication(active.authMethod, active);
        return;
      }
      push({
        variant: 'error',
        title: 'Invalid Access Keys',
        message:
          'Your AWS access keys are invalid or expired. Please add or update your access keys in profile settings to continue.',
        duration: shownFor,
        action: {
          label: 'Run Auth Doctor',
          onClick: () =>
            openAuthDoctor({
              errorMessage: 'AWS reported that the active credentials are invalid or expired.',
            }),
        },
      });
    };
    return api.onInvalidCredentials((event) => void (event.expiring ? warn(event) : reject()));
  }, [push, accessKeyId, id, expiresAt]);
}

function sentence(text: string): string {
  const trimmed = text.trim();
  return /[.!?]$/.test(trimmed) ? trimmed : `${trimmed}.`;
}
