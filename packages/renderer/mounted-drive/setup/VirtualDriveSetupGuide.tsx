/*
 * Draws a setup report: tiles for system, rclone and filesystem layer, then the overall state, a
 * possible rclone issue and the numbered steps. It holds no state; the report and the checking
 * flag come from the caller, and the re-check button calls back to it. Without a report it falls
 * back to a single line with the same button.
 */
import type { SetupReport } from '@corvane/bridge/mounted-drive/setup.ts';
import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Button, InlineNotice, StatusBadge } from '../../ui/index.ts';
import { SetupStepItem } from './SetupStepItem.tsx';

interface Props {
  setup: SetupReport | undefined;
  checking: boolean;
  onRecheck: () => void;
}

/**
 * Names the layer that suits each platform, whether or not it is installed. The tile shows it
 * below the provider actually found.
 */
const layers = { darwin: 'macFUSE or FUSE-T', win32: 'WinFsp', linux: 'FUSE 3', other: 'FUSE 3' };

/** What drives need on this computer, and how the user gets it. It installs and runs nothing. */
export function VirtualDriveSetupGuide({ setup, checking, onRecheck }: Props) {
  // Built once and placed in both branches below, so a check can be repeated even when no report
  // exists.
  const recheck = (
    <Button variant="outline" size="sm" loading={checking} loadingText="Checking…" onClick={onRecheck}>
      <RefreshCw aria-hidden />
      Re-check
    </Button>
  );
  // A report is missing before the first answer and also after a failed check, since the hook then
  // sets it to undefined. The checking flag tells the two texts apart.
  if (!setup) {
    return (
      <div className="flex items-center justify-between gap-3">
        <p aria-live="polite" className="text-muted">
          {checking ? 'Checking this computer…' : 'Setup status unavailable.'}
        </p>
        {recheck}
      </div>
    );
  }
  // In the tiles, an installed rclone without a version reads "installed". A FUSE provider is
  // named just when the layer is ready; otherwise the tile says "not installed". Mounting is
  // called impossible when mountSupported is exactly false, so an unknown value raises no such
  // claim.
  const { rclone, fuse, osVersion, platform } = setup;
  return (
    <section aria-label="Virtual drive guided setup" className="grid gap-4">
      <dl className="grid gap-2 sm:grid-cols-3">
        <Tile name="Operating system" value={setup.platformLabel}>
          {[setup.arch, osVersion].filter(Boolean).join(' · ')}
        </Tile>
        <Tile
          name="rclone"
          value={rclone.installed ? (rclone.version ?? 'installed') : 'not found'}
          title={rclone.path ?? undefined}
        >
          {rclone.path ?? 'Not on PATH'}
          {rclone.mountSupported === false && ' · cannot mount'}
        </Tile>
        <Tile name="Filesystem layer" value={(fuse.ready && fuse.provider) || 'not installed'}>
          {layers[platform]}
        </Tile>
      </dl>
      <div className="flex flex-wrap items-center gap-3">
        {setup.ready ? (
          <StatusBadge variant="success">Ready to mount</StatusBadge>
        ) : (
          <StatusBadge variant="warning">Setup needed</StatusBadge>
        )}
        <span className="text-muted text-xs">Last checked {formatDateTime(setup.checkedAt)}</span>
        <span className="ml-auto">{recheck}</span>
      </div>
      {rclone.issue && (
        <InlineNotice variant={rclone.mountSupported === false ? 'danger' : 'warning'} title="rclone build">
          {rclone.issue}
        </InlineNotice>
      )}
      <ol aria-label="Setup steps" className="grid gap-2">
        {setup.steps.map((step, index) => (
          <SetupStepItem key={step.id} step={step} position={index + 1} />
        ))}
      </ol>
    </section>
  );
}

function Tile({
  name,
  value,
  title,
  children,
}: {
  name: string;
  value: string;
  /**
   * Shown on hover, since the value and the line below are cut off when too long, as a long rclone
   * path can be.
   */
  title?: string | undefined;
  children: ReactNode;
}) {
  return (
    <div className="min-w-0 rounded-md border border-line px-3 py-2" title={title}>
      <dt className="text-muted text-xs">{name}</dt>
      <dd className="truncate font-medium">{value}</dd>
      <dd className="truncate text-muted text-xs">{children}</dd>
    </div>
  );
}
