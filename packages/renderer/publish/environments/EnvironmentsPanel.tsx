/*
 * Shows the environments as a radio group and opens the dialog that makes or changes one. The list
 * and the choice belong to the caller; only what is being edited is kept here. Opening an
 * environment for editing does not choose it, but saving it does, since the dialog's `onSaved` is
 * `onChoose`.
 */
import type { PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Pencil, Plus } from 'lucide-react';
import { useState } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { Button, IconButton, RadioGroup, RadioGroupOption } from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import type { useEnvironments } from '../useEnvironments.ts';
import { EnvironmentDialog } from './EnvironmentDialog.tsx';

interface Props {
  /**
   * Derived from the hook, so the panel takes just what `useEnvironments` returns. The import is
   * for types alone and adds no code.
   */
  reading: ReturnType<typeof useEnvironments>['reading'];
  /**
   * Undefined when there is no environment. The radio group still gets a string for its value, so
   * that it stays controlled.
   */
  chosen: PublishEnvironment | undefined;
  onChoose: (id: string) => void;
}

/** Which folder goes to which site. */
export function EnvironmentsPanel({ reading, chosen, onChoose }: Props) {
  // Undefined means no dialog, `'new'` a blank form, and an environment the form for that one. The
  // dialog is mounted only while this is set, so each opening starts with fresh fields and closing
  // throws away unsaved ones. `'new'` has to become undefined on the way, as that is how the
  // dialog knows a new environment.
  const [edited, setEdited] = useState<PublishEnvironment | 'new'>();
  return (
    <WorkbenchPanel
      panel="deploy-environments"
      title="Environments"
      description="Each one brings the folder that your build makes to a distribution, such as staging and production."
      actions={
        <Button variant="outline" size="sm" onClick={() => setEdited('new')}>
          <Plus aria-hidden />
          New environment
        </Button>
      }
    >
      <SettingReading reading={reading} what="environments" loadingText="Loading environments">
        {({ environments }) =>
          environments.length ? (
            <RadioGroup
              aria-label="Environments"
              className="grid gap-0 rounded-lg border border-line bg-surface"
              value={chosen?.id ?? ''}
              onValueChange={onChoose}
            >
              {environments.map((environment) => (
                <div
                  key={environment.id}
                  className="flex items-center gap-3 px-3 py-2 not-last:border-line not-last:border-b"
                >
                  <RadioGroupOption
                    value={environment.id}
                    title={visibleName(environment.name)}
                    description={`${visibleName(environment.folder)} → ${environment.domainName}`}
                    className="min-w-0 flex-1"
                  />
                  <IconButton
                    label={`Change ${environment.name}`}
                    compact
                    onClick={() => setEdited(environment)}
                  >
                    <Pencil />
                  </IconButton>
                </div>
              ))}
            </RadioGroup>
          ) : (
            <p className="text-muted">
              None yet. Make one to put a folder on the web: its bucket stays private, behind CloudFront.
            </p>
          )
        }
      </SettingReading>
      {edited && (
        <EnvironmentDialog
          environment={edited === 'new' ? undefined : edited}
          onSaved={onChoose}
          onClose={() => setEdited(undefined)}
        />
      )}
    </WorkbenchPanel>
  );
}
