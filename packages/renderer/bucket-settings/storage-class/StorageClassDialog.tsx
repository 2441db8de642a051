import { ChartPie, Layers, Shuffle } from 'lucide-react';
import { ProviderGated } from '../../connections/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { type SettingTab, TabbedDialog } from '../dialogs/TabbedDialog.tsx';
import { ClassTransition } from './ClassTransition.tsx';
import { StorageClassAnalyzer } from './StorageClassAnalyzer.tsx';

const tabs: [SettingTab, ...SettingTab[]] = [
  { value: 'analyzer', label: 'Analyzer', icon: ChartPie, Section: StorageClassAnalyzer },
  { value: 'transition', label: 'Bulk Transition', icon: Shuffle, Section: ClassTransition },
];

/** Shows what a bucket holds in which storage class, and moves all of it to another. */
function StorageClassDialog(dialog: ToolDialogProps) {
  return (
    <TabbedDialog
      {...dialog}
      icon={Layers}
      title="Storage Class —"
      description="S3 has no bucket-level storage class — every object is stored in its own class."
      tabsLabel="Storage class tools"
      tabs={tabs}
    />
  );
}

/** The dialog, or why the connection's provider has no storage classes. */
export const GatedStorageClassDialog = ProviderGated(StorageClassDialog, {
  capability: 'storageClasses',
  feature: 'Storage classes',
});
