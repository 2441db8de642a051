/*
 * Shows what enabling ACLs brings back and holds the button until the user ticks a box. The
 * request, its progress and its failure belong to the caller and come in through `enabling`; only
 * the consent is kept here.
 */
import { useState } from 'react';
import { SettingChanges } from '../../bucket-settings/index.ts';
import { Button, Checkbox, InlineNotice, Label } from '../../ui/index.ts';

interface Props {
  /**
   * An empty `problem` means there is none, and no notice is shown.
   */
  enabling: { run: () => unknown; isPending: boolean; problem: string };
  /** Whether ACLs are disabled is being read. */
  isHeld: boolean;
}

/** Offers to let ACLs have an effect, to those who know what comes with it. */
export function EnableAcls({ enabling: { run, isPending, problem }, isHeld }: Props) {
  // Starts unticked with each mount and is not cleared by a failed attempt, so the user can try
  // again without agreeing anew.
  const [isUnderstood, setIsUnderstood] = useState(false);
  return (
    <SettingChanges>
      <p className="text-muted">
        Enabling sets Object Ownership to Bucket owner preferred. Existing bucket and object ACL grants take
        effect again. Block Public Access stays unchanged.
      </p>
      <Label className="items-start gap-2.5 font-normal">
        <Checkbox
          className="mt-0.5"
          disabled={isPending}
          checked={isUnderstood}
          onCheckedChange={(state) => setIsUnderstood(state === true)}
        />
        I understand that existing ACL grants will take effect.
      </Label>
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
      <Button
        className="justify-self-start"
        disabled={!isUnderstood || isHeld}
        loading={isPending}
        loadingText="Enabling ACLs…"
        onClick={run}
      >
        Enable ACLs
      </Button>
    </SettingChanges>
  );
}
