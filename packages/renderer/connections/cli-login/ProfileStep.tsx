import { useState } from 'react';
import { Button, InlineNotice, TextField } from '../../ui/index.ts';

interface ProfileStepProps {
  entered: { label: string; region: string };
  /** An account is renewed, which keeps its name. */
  isRenewal: boolean;
  /** Why the last login came to nothing. */
  setback: string;
  onLogIn: (label: string, region: string) => void;
}

/** Asks what to call the login, and for which Region it is. */
export function ProfileStep({ entered, isRenewal, setback, onLogIn }: ProfileStepProps) {
  const [label, setLabel] = useState(entered.label);
  const [region, setRegion] = useState(entered.region);
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        onLogIn(label.trim(), region.trim());
      }}
    >
      {setback && <InlineNotice variant="warning">{setback}</InlineNotice>}
      <TextField
        label="Profile name"
        placeholder="e.g., Production CLI"
        autoFocus={!isRenewal}
        value={label}
        readOnly={isRenewal}
        onChange={setLabel}
      />
      <TextField
        label="AWS Region"
        hint="Select the AWS region where your resources are located"
        placeholder="us-east-1"
        value={region}
        onChange={setRegion}
      />
      <Button type="submit" autoFocus={isRenewal} disabled={!label.trim() || !region.trim()}>
        Start Browser Login
      </Button>
    </form>
  );
}
