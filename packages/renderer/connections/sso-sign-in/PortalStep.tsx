import type { SsoPortal } from '@corvane/bridge/sign-in/identityCenter.ts';
import { useState } from 'react';
import { Button, InlineNotice } from '../../ui/index.ts';
import { SignInField } from '../browser-sign-in/SignInField.tsx';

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
  const [startUrl, setStartUrl] = useState(portal.startUrl);
  const [region, setRegion] = useState(portal.region);
  const entered = { startUrl: startUrl.trim(), region: region.trim() };
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        onContinue(entered);
      }}
    >
      {setback && <InlineNotice variant="warning">{setback}</InlineNotice>}
      <SignInField
        label="AWS Identity Center Start URL"
        placeholder="https://my-company.awsapps.com/start"
        value={startUrl}
        readOnly={isLocked || isBusy}
        onChange={(event) => setStartUrl(event.target.value)}
      />
      <SignInField
        label="SSO Region"
        hint="The Region that IAM Identity Center runs in."
        placeholder="us-east-1"
        value={region}
        readOnly={isLocked || isBusy}
        onChange={(event) => setRegion(event.target.value)}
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
