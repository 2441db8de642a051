/*
 * Collects the start URL and the Region of an access portal in a form and hands both, trimmed, to
 * the parent on submit. The drafts live here, while the sign-in itself, its busy state and the
 * reason for its last failure come in through the props.
 */
import type { SsoPortal } from '@corvane/bridge/sign-in/identityCenter.ts';
import { useState } from 'react';
import { Button, InlineNotice, TextField } from '../../ui/index.ts';

interface PortalStepProps {
  portal: SsoPortal;
  /** The portal is that of an account to renew. */
  isLocked: boolean;
  isBusy: boolean;
  /** Why the last sign-in came to nothing. */
  setback: string;
  onContinue: (portal: SsoPortal) => void;
}

/** Asks which access portal to sign in to. */
export function PortalStep({ portal, isLocked, isBusy, setback, onContinue }: PortalStepProps) {
  // The prop only seeds the draft: a later change of it has no effect while the form is mounted.
  const [startUrl, setStartUrl] = useState(portal.startUrl);
  const [region, setRegion] = useState(portal.region);
  // Trimmed before the check too, so a field of mere spaces counts as empty and keeps the button
  // disabled.
  const entered = { startUrl: startUrl.trim(), region: region.trim() };
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the window.
        event.preventDefault();
        onContinue(entered);
      }}
    >
      {setback && <InlineNotice variant="warning">{setback}</InlineNotice>}
      <TextField
        label="AWS Identity Center Start URL"
        placeholder="https://my-company.awsapps.com/start"
        autoFocus={!isLocked}
        value={startUrl}
        readOnly={isLocked || isBusy}
        onChange={setStartUrl}
      />
      <TextField
        label="SSO Region"
        hint="The Region that IAM Identity Center runs in."
        placeholder="us-east-1"
        value={region}
        readOnly={isLocked || isBusy}
        onChange={setRegion}
      />
      <Button
        type="submit"
        autoFocus={isLocked}
        disabled={!entered.startUrl || !entered.region}
        loading={isBusy}
        loadingText="Starting authorization…"
      >
        Continue
      </Button>
    </form>
  );
}
