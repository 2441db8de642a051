/*
 * Shows the Block Public Access flags of a bucket as a card of switches with its own save button.
 * PublicAccessReading fetches the settings and calls back with them, and the inner component
 * passes them to usePublicAccessEditor, which holds the edited flags, the dirty state and the last
 * problem. Switches change only the edit; nothing reaches S3 until the user saves.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useId } from 'react';
import { SettingChanges } from '../../bucket-settings/index.ts';
import { InlineNotice, Label, Switch } from '../../ui/index.ts';
import { CardSaveButton } from '../editing/CardSaveButton.tsx';
import { UnsavedChangesBar } from '../editing/UnsavedChangesBar.tsx';
import type { AccessCardProps } from '../inspector/cardProps.ts';
import { PublicAccessReading } from './PublicAccessReading.tsx';
import { publicAccessSwitches } from './publicAccessSwitches.ts';
import { type ReadPublicAccess, usePublicAccessEditor } from './usePublicAccessEditor.ts';

/** What a bucket refuses of rights for everybody. */
export function PublicAccessBlockPanel({ bucketName }: AccessCardProps) {
  return (
    <PublicAccessReading bucketName={bucketName}>
      {(read) => <PublicAccessSwitches {...read} />}
    </PublicAccessReading>
  );
}

/**
 * A component of its own because the editor hook needs the settings that were read, and hooks
 * can't be called inside the render callback above.
 */
function PublicAccessSwitches(read: ReadPublicAccess) {
  const editor = usePublicAccessEditor({
    ...read,
    outcome: {
      title: 'Public access updated',
      message: `Saved settings for '${visibleName(read.bucketName)}'.`,
    },
    failureTitle: 'Update failed',
  });
  // Prefixes the ids of switches and hints, so they stay unique on a page that shows other forms
  // too.
  const id = useId();
  // The notice follows the edited flags, not the saved ones. Turning on the last switch that was
  // off shows the success text at once, while the unsaved bar tells that it is still to be saved.
  return (
    <>
      {publicAccessSwitches.every(({ flag }) => editor.flags[flag]) ? (
        <InlineNotice variant="success">All public access is blocked.</InlineNotice>
      ) : (
        <InlineNotice variant="warning">
          Some public access vectors are <strong>not</strong> blocked. Review the switches below.
        </InlineNotice>
      )}
      <SettingChanges>
        {publicAccessSwitches.map(({ flag, label, hint }) => (
          <div key={flag} className="flex items-start gap-3">
            <div className="min-w-0 flex-1">
              <Label htmlFor={id + flag}>{label}</Label>
              <p id={`${id}${flag}hint`} className="text-muted text-xs">
                {hint}
              </p>
            </div>
            <Switch
              id={id + flag}
              aria-describedby={`${id}${flag}hint`}
              checked={editor.flags[flag]}
              onCheckedChange={(isOn) => editor.change(flag, isOn)}
            />
          </div>
        ))}
        {editor.isDirty && <UnsavedChangesBar label="public access" onDiscard={editor.discard} />}
        {editor.problem && <InlineNotice variant="danger">{editor.problem}</InlineNotice>}
        <CardSaveButton disabled={!editor.isDirty} loading={editor.isSaving} onClick={editor.save} />
      </SettingChanges>
    </>
  );
}
