/*
 * Gathers the sections for a bucket's main settings in one tabbed dialog, with default encryption
 * handed over apart from the tabs. `TabbedDialog` gets the tabs as data and the encryption section
 * as its child. Most tabs also name a capability, which travels with them in the list.
 */
import {
  ArchiveRestore,
  Bell,
  ChartLine,
  CircleDollarSign,
  ClipboardList,
  Copy,
  Database,
  History,
  Settings,
} from 'lucide-react';
import { LocalIndexPanel } from '../../local-index/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { CostsSection } from '../billed-costs/CostsSection.tsx';
import { DefaultEncryptionSection } from '../encryption/DefaultEncryptionSection.tsx';
import { InventorySection } from '../inventory/InventorySection.tsx';
import { LifecycleSection } from '../lifecycle/LifecycleSection.tsx';
import { MetricsSection } from '../metrics/MetricsSection.tsx';
import { NotificationsSection } from '../notifications/NotificationsSection.tsx';
import { ReplicationSection } from '../replication/ReplicationSection.tsx';
import { VersioningSection } from '../versions/VersioningSection.tsx';
import { type SettingTab, TabbedDialog } from './TabbedDialog.tsx';

/**
 * The index tab is the one without a `capability`; its panel comes from the local index and not
 * from a section of these settings. The tuple type keeps the list from being empty, and each
 * `value` must stay unique to tell the tabs apart.
 */
const tabs: [SettingTab, ...SettingTab[]] = [
  {
    value: 'versioning',
    label: 'Versioning',
    icon: History,
    capability: 'versioning',
    Section: VersioningSection,
  },
  {
    value: 'lifecycle',
    label: 'Lifecycle',
    icon: ArchiveRestore,
    capability: 'lifecycle',
    Section: LifecycleSection,
  },
  {
    value: 'notifications',
    label: 'Notifications',
    icon: Bell,
    capability: 'notifications',
    Section: NotificationsSection,
  },
  {
    value: 'replication',
    label: 'Replication',
    icon: Copy,
    capability: 'replication',
    Section: ReplicationSection,
  },
  {
    value: 'inventory',
    label: 'Inventory',
    icon: ClipboardList,
    capability: 'inventory',
    Section: InventorySection,
  },
  { value: 'index', label: 'Index', icon: Database, Section: LocalIndexPanel },
  { value: 'metrics', label: 'Metrics', icon: ChartLine, capability: 'metrics', Section: MetricsSection },
  { value: 'costs', label: 'Costs', icon: CircleDollarSign, capability: 'costs', Section: CostsSection },
];

/** How a bucket keeps, moves, deletes and reports what is in it. */
export function BucketSettingsDialog({ bucketName, ...dialog }: ToolDialogProps) {
  // `bucketName` was taken out of the props because it is needed twice, so it has to be passed on
  // explicitly beside the spread; without that `TabbedDialog` would not get it. Encryption is a
  // child and not an entry in `tabs`, so it has no tab, icon or capability of its own.
  return (
    <TabbedDialog
      {...dialog}
      bucketName={bucketName}
      icon={Settings}
      title="Bucket Settings —"
      description="Manage default encryption, versioning, lifecycle, notifications, replication, inventory, and metrics."
      tabs={tabs}
    >
      <DefaultEncryptionSection bucketName={bucketName} />
    </TabbedDialog>
  );
}
