import { Timer } from 'lucide-react';
import { useEffect, useState } from 'react';
import { IconButton, mergeClassNames } from '../../ui/index.ts';
import { requestProfileAuthentication } from '../signInRequests.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { describeSessionExpiry } from './describeSessionExpiry.ts';

interface SessionExpiryBadgeProps {
  account: SavedAccount;
  /** Called before the sign-in dialog is asked for. */
  onReauthenticate?: () => void;
  /** -1 where the row or tab around it is what the keyboard reaches. */
  tabIndex?: number;
}

/** How long the account's SSO or CLI session lasts; a click renews it. Nothing for access keys, which stay valid. */
export function SessionExpiryBadge(props: SessionExpiryBadgeProps) {
  return props.account.authMethod === 'accessKey' ? null : <Countdown {...props} />;
}

function Countdown({ account, onReauthenticate, tabIndex }: SessionExpiryBadgeProps) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  const { expired, expiringSoon, text } = describeSessionExpiry(account.expiresAt, now);
  return (
    <IconButton
      label={`${account.label}: ${text}`}
      title={text}
      tabIndex={tabIndex}
      data-slot="session-expiry"
      className="size-6"
      // The row or tab underneath would take these for its own.
      onPointerUp={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        onReauthenticate?.();
        requestProfileAuthentication(account.authMethod, account);
      }}
    >
      <Timer
        aria-hidden
        className={mergeClassNames(
          'size-3.5',
          expired ? 'text-danger' : expiringSoon ? 'text-warning' : 'text-muted',
        )}
      />
    </IconButton>
  );
}
