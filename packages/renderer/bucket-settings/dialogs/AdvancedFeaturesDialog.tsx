/*
 * Puts ten sections of a bucket's settings behind tabs in one dialog. The list of tabs is fixed
 * data, and `TabbedDialog` receives it together with the props that the window hands to a tool's
 * dialog. The sections are imported directly, so loading this dialog loads them all.
 */
import {
  Gauge,
  HandCoins,
  Layers,
  ListChecks,
  LockKeyhole,
  ScrollText,
  SlidersHorizontal,
  Tags,
  Upload,
  Users,
  Waypoints,
} from 'lucide-react';
import type { ToolDialogProps } from '../../window/index.ts';
import { AccessPointsSection } from '../access-points/AccessPointsSection.tsx';
import { BatchOperationsSection } from '../batch-jobs/BatchOperationsSection.tsx';
import { MultipartUploadsSection } from '../half-uploads/MultipartUploadsSection.tsx';
import { IntelligentTieringSection } from '../intelligent-tiering/IntelligentTieringSection.tsx';
import { ServerAccessLoggingSection } from '../logging/ServerAccessLoggingSection.tsx';
import { ObjectLockSection } from '../object-lock/ObjectLockSection.tsx';
import { RequesterPaysSection } from '../request-charges/RequesterPaysSection.tsx';
import { TransferAccelerationSection } from '../request-charges/TransferAccelerationSection.tsx';
import { SavedAccountsSection } from '../saved-accounts/SavedAccountsSection.tsx';
import { BucketTagsSection } from '../tags/BucketTagsSection.tsx';
import { type SettingTab, TabbedDialog } from './TabbedDialog.tsx';

/**
 * The tuple type demands at least one tab, so an empty list does not compile. `Section` holds the
 * component itself and not an element, which leaves it to `TabbedDialog` to render it. None of
 * these tabs names a `capability`.
 */
const tabs: [SettingTab, ...SettingTab[]] = [
  { value: 'acceleration', label: 'Acceleration', icon: Gauge, Section: TransferAccelerationSection },
  { value: 'requesterpays', label: 'Requester Pays', icon: HandCoins, Section: RequesterPaysSection },
  { value: 'multipart', label: 'Multipart', icon: Upload, Section: MultipartUploadsSection },
  { value: 'tagging', label: 'Tags', icon: Tags, Section: BucketTagsSection },
  { value: 'logging', label: 'Logging', icon: ScrollText, Section: ServerAccessLoggingSection },
  { value: 'objectlock', label: 'Lock', icon: LockKeyhole, Section: ObjectLockSection },
  { value: 'tiering', label: 'Tiering', icon: Layers, Section: IntelligentTieringSection },
  { value: 'accesspoints', label: 'Access Pts', icon: Waypoints, Section: AccessPointsSection },
  { value: 'batch', label: 'Batch', icon: ListChecks, Section: BatchOperationsSection },
  { value: 'accounts', label: 'Accounts', icon: Users, Section: SavedAccountsSection },
];

/** What fewer users need of a bucket's settings. */
export function AdvancedFeaturesDialog(dialog: ToolDialogProps) {
  // The dialog's own props are spread first, so the icon, title, description and tabs given here
  // win over any of the same name. The description is plain text that does not follow from `tabs`:
  // whoever adds or removes a tab has to adapt it by hand.
  return (
    <TabbedDialog
      {...dialog}
      icon={SlidersHorizontal}
      title="Advanced Features —"
      description="Transfer acceleration, requester pays, multipart uploads, tagging, logging, object lock, intelligent tiering, access points, and batch operations."
      tabs={tabs}
    />
  );
}
