/*
 * Shows a bucket's Intelligent-Tiering configurations and lets the user add and delete them. The
 * reading feeds both `SettingReading`, which hands its configurations to the list, and
 * `useConfigurationChanges`, which drives the form and the removal. An addition turns the draft
 * into a configuration at the time it is sent. A deletion first goes through the dialog, whose
 * state is held here.
 */
import { Layers } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '../../ui/index.ts';
import { ConfigurationCard } from '../configurations/ConfigurationCard.tsx';
import { useConfigurationChanges } from '../configurations/useConfigurationChanges.ts';
import { ChangeableList } from '../setting/ChangeableList.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useDraft } from '../setting/useDraft.ts';
import { DeleteTieringDialog } from './DeleteTieringDialog.tsx';
import { TieringForm } from './TieringForm.tsx';
import { emptyTieringDraft, type TieringDraft, toTiering } from './tieringDraft.ts';
import {
  useDeleteIntelligentTieringConfiguration,
  useIntelligentTieringConfigurations,
  usePutIntelligentTieringConfiguration,
} from './useIntelligentTieringConfigurations.ts';

/** When objects of Intelligent-Tiering are archived. */
export function IntelligentTieringSection({ bucketName }: { bucketName: string }) {
  const reading = useIntelligentTieringConfigurations(bucketName);
  const put = usePutIntelligentTieringConfiguration();
  const remove = useDeleteIntelligentTieringConfiguration();
  // Lives here rather than in the form, so what was typed does not depend on the form being shown.
  const [draft, changeDraft] = useDraft<TieringDraft>(emptyTieringDraft);
  const [deletion, setDeletion] = useState({ id: '', isOpen: false });
  // Keeps the id and only flips `isOpen`, so the dialog's text does not lose its name at the
  // moment of closing.
  const closeDeletion = () => setDeletion((before) => ({ ...before, isOpen: false }));
  // The same changes object serves the form, the delete buttons and the dialog, so a change that
  // is running holds the other cards' buttons too.
  const changes = useConfigurationChanges({
    reading,
    name: 'Intelligent-Tiering configuration',
    // The id travels beside the configuration, since `toTiering` leaves it out.
    put: (id) => put({ bucketName, id, configuration: toTiering(draft) }),
    remove: (id) => remove({ bucketName, id }),
    // Only the id and the prefix are emptied. The days stay as typed and are offered again for the
    // next configuration.
    onAdded: () => changeDraft({ id: '', prefix: '' }),
    onRemoved: closeDeletion,
    // The dialog closes through `onRemoved`, thus after a removal. When one is refused it stays
    // open and can be confirmed again.
    describeRemoval: (id) => `Configuration '${id}' deleted`,
  });
  return (
    <SettingReading
      reading={reading}
      what="Intelligent-Tiering configurations"
      permission="s3:GetIntelligentTieringConfiguration"
      loadingText="Loading Intelligent-Tiering configs..."
    >
      {(configurations) => (
        <>
          <ChangeableList
            title="Intelligent-Tiering Configurations"
            addLabel="Add"
            icon={Layers}
            nothing="No Intelligent-Tiering configurations. Add one to enable automatic archive access tiers."
            items={configurations}
            changes={changes}
            form={<TieringForm draft={draft} onChange={changeDraft} {...changes.form} />}
          >
            {({ id, status, filter, tierings }) => (
              <ConfigurationCard
                key={id}
                id={id}
                isEnabled={status === 'Enabled'}
                filter={filter}
                deleteLabel={`Delete Intelligent-Tiering configuration ${id}`}
                isHeld={changes.isChanging}
                onDelete={() => setDeletion({ id, isOpen: true })}
              >
                <div className="flex flex-wrap gap-1">
                  {tierings.map(({ accessTier, days }) => (
                    <Badge key={accessTier} variant="secondary">
                      {accessTier}: {days}d
                    </Badge>
                  ))}
                </div>
              </ConfigurationCard>
            )}
          </ChangeableList>
          <DeleteTieringDialog
            {...deletion}
            bucketName={bucketName}
            isPending={changes.isRemoving}
            onCancel={closeDeletion}
            onConfirm={() => changes.remove(deletion.id)}
          />
        </>
      )}
    </SettingReading>
  );
}
