/*
 * Shows one of three views of the sign-in in the browser. Until the user has confirmed, it gives
 * the code to compare or enter, a button that opens the page, and a waiting line. Afterwards it
 * shows either that the accounts are being listed, or that this failed, with a button to list them
 * again. It holds no state: its parent moves it on through the props.
 */
import type { DeviceAuthorization } from '@corvane/bridge/sign-in/identityCenter.ts';
import { Button, CopyButton, FieldHint, InlineNotice } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import { Awaited } from '../browser-sign-in/Progress.tsx';

interface AuthorizeStepProps {
  authorization: DeviceAuthorization;
  /** The user has confirmed, and the accounts are being listed. */
  isConfirmed: boolean;
  /**
   * Read only once confirmed, to tell a listing under way from one that failed.
   */
  isBusy: boolean;
  /** Lists the accounts again, after a failure. */
  onRetry: () => void;
}

/** Leads to the page in the browser where the user confirms the sign-in. */
export function AuthorizeStep({ authorization, isConfirmed, isBusy, onRetry }: AuthorizeStepProps) {
  // The complete address is preferred; when it is empty, the button opens the plain one.
  const { userCode, verificationUri, verificationUriComplete } = authorization;
  if (isConfirmed)
    return isBusy ? (
      <Awaited>Fetching accounts...</Awaited>
    ) : (
      <>
        <p>You are signed in, but your AWS accounts could not be listed.</p>
        <Button autoFocus onClick={onRetry}>
          Try Again
        </Button>
      </>
    );
  return (
    <>
      <InlineNotice title="Authorize this device">
        User Code:
        <div className="flex items-center gap-2">
          <strong className="font-mono font-semibold text-xl tracking-wider">{userCode}</strong>
          <CopyButton label="Copy SSO user code" text={userCode} message="Copied to clipboard" />
        </div>
      </InlineNotice>
      <Button autoFocus onClick={() => openExternalLink(verificationUriComplete || verificationUri)}>
        Open Authorization Page
      </Button>
      <FieldHint className="wrap-anywhere select-text">
        If no page opens, enter the code at {verificationUri} in any browser.
      </FieldHint>
      <Awaited>Waiting for authorization...</Awaited>
    </>
  );
}
