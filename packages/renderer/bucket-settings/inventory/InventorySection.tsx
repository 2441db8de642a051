/*
 * Shows a bucket's inventory configurations as a list of cards, with a form to add one. The draft
 * behind the form lives here, while useConfigurationChanges gets the reading, the put and the
 * removal, and its result serves the list, the form and the cards. The draft becomes a
 * configuration only when `put` is called, so what is saved is what it holds then.
 */
import { ClipboardList } from 'lucide-react';
import { useConfigurationChanges } from '../configurations/useConfigurationChanges.ts';
import { ChangeableList } from '../setting/ChangeableList.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useDraft } from '../setting/useDraft.ts';
import { InventoryCard } from './InventoryCard.tsx';
import { InventoryForm } from './InventoryForm.tsx';
import { emptyInventoryDraft, type InventoryDraft, toInventory } from './inventoryDraft.ts';
import {
  useDeleteInventoryConfiguration,
  useInventoryConfigurations,
  usePutInventoryConfiguration,
} from './useInventoryConfigurations.ts';

/** The lists of a bucket's objects that S3 writes from time to time. */
export function InventorySection({ bucketName }: { bucketName: string }) {
  const reading = useInventoryConfigurations(bucketName);
  const put = usePutInventoryConfiguration();
  const remove = useDeleteInventoryConfiguration();
  const [draft, changeDraft] = useDraft<InventoryDraft>(emptyInventoryDraft);
  const changes = useConfigurationChanges({
    reading,
    name: 'Inventory configuration',
    // The draft holds an ID as well, but toInventory leaves it out: the ID goes beside the
    // configuration in the request.
    put: (id) => put({ bucketName, id, configuration: toInventory(draft) }),
    remove: (id) => remove({ bucketName, id }),
    // Names only the three texts. Frequency, format and isEnabled are not among the changes, so a
    // weekly ORC choice is not reset for the next configuration.
    onAdded: () => changeDraft({ id: '', bucket: '', prefix: '' }),
    describeRemoval: (id) => `Inventory configuration '${id}' deleted`,
  });
  return (
    <SettingReading
      reading={reading}
      what="inventory configurations"
      permission="s3:GetInventoryConfiguration"
      capability="inventory"
      loadingText="Loading inventory configurations..."
    >
      {(configurations) => (
        <ChangeableList
          title="Inventory Configurations"
          addLabel="Add Configuration"
          icon={ClipboardList}
          nothing="No inventory configurations found."
          items={configurations}
          changes={changes}
          form={<InventoryForm draft={draft} onChange={changeDraft} {...changes.form} />}
        >
          {(configuration, index) => (
            <InventoryCard
              key={configuration.id || index}
              configuration={configuration}
              position={index + 1}
              isHeld={changes.isChanging}
              onDelete={() => changes.remove(configuration.id)}
            />
          )}
        </ChangeableList>
      )}
    </SettingReading>
  );
}
