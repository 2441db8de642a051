/*
 * Renders one drive as a list item, with its path and sign-in details, a switch for changes,
 * notices about what blocks it, and buttons to reveal, refresh and remove it. Nothing is kept
 * here: the drive comes from the status that was read, while the busy flag, the feedback and the
 * pending removal come from the `drives` object of useNativeDrives. A click hands the drive to one
 * of that object's actions, and the outcome comes back through `feedback[id]`, `removal` or a
 * changed drive on a later render. DriveNotices takes the same two props and shows only the
 * problems.
 */
import type { DriveSummary } from '@corvane/bridge/native-drive/drive.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { HardDrive, RefreshCw } from 'lucide-react';
import {
  Button,
  IconButton,
  InlineNotice,
  ItemName,
  KeyName,
  mergeClassNames,
  NoticeButton,
  StatusBadge,
  Switch,
} from '../ui/index.ts';
import { DriveRemoval } from './DriveRemoval.tsx';
import {
  describeDriveSessionActivity,
  describeHiddenDriveItems,
  nativeDriveBadge,
  recentDriveIssues,
} from './driveTexts.ts';
import type { NativeDrives } from './useNativeDrives.ts';

interface Props {
  drive: DriveSummary;
  /**
   * The one result of useNativeDrives that the dialog shares with its cards. A card that called
   * the hook itself would have a busy flag and messages of its own.
   */
  drives: NativeDrives;
}

/**
 * Spelled out in the approval notice, so that the user can also get there without its button.
 */
const approvalPath =
  'System Settings → General → Login Items & Extensions → File Providers → turn on Corvane';
/**
 * Keyed by the tones of the hook's feedback, so a tone added there needs a class here too.
 */
const toneClasses = { success: 'text-success', info: '', danger: 'text-danger' };

/** A drive with its state, its problems, and what can be done with it. */
export function NativeDriveCard({ drive, drives }: Props) {
  // `isBusy` and `removal` belong to the whole list: an action that is running on one drive
  // disables the controls of the others as well, and at most one drive can be waiting for its
  // removal.
  const { app, status, isBusy, feedback, removal, switchMode, refresh, reveal, askToRemove } = drives;
  const { id, displayName, bucket, prefix, region, profile, endpoint, readOnly, active, counters } = drive;
  // For the aria labels, which take plain strings; ItemName below is given the raw name.
  const name = visibleName(displayName);
  const badge = nativeDriveBadge(drive);
  // Undefined until an action has reported on this drive. From then on the report takes the place
  // of the session's activity in the status line, until the next report replaces it.
  const said = feedback[id];
  // While this holds, DriveRemoval stands in for the Remove button.
  const isLeaving = removal?.driveId === id;
  const hidden = describeHiddenDriveItems(counters, app);
  return (
    <li aria-label={name} className="grid gap-2.5 rounded-md border border-line px-3 py-2.5">
      <div className="flex items-start gap-3">
        <HardDrive aria-hidden className="mt-0.5 size-5 shrink-0 text-muted" />
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center gap-2">
            <h4 className="min-w-0 font-medium">
              <ItemName name={displayName} />
            </h4>
            <StatusBadge variant={badge.variant}>{badge.label}</StatusBadge>
          </div>
          <p className="flex font-mono text-xs">
            <KeyName name={`s3://${[bucket, prefix].filter(Boolean).join('/')}`} />
          </p>
          <p className="wrap-anywhere text-muted text-xs">
            {[region, profile, endpoint].filter(Boolean).map(String).map(visibleName).join(' · ')}
          </p>
        </div>
        <div className="flex shrink-0 items-center gap-2 text-xs">
          <span aria-hidden>{readOnly ? 'Read-only' : 'Read & write'}</span>
          <Switch
            aria-label={`Allow changes in ${name}`}
            checked={!readOnly}
            disabled={isBusy}
            onCheckedChange={() => switchMode(drive)}
          />
        </div>
      </div>
      <DriveNotices drive={drive} drives={drives} />
      {hidden && <p className="wrap-anywhere text-muted text-xs">{hidden}</p>}
      <div className="flex items-center gap-1.5">
        <Button
          variant="outline"
          size="sm"
          disabled={isBusy || !status?.supported}
          onClick={() => reveal(drive)}
        >
          Show in {app}
        </Button>
        <IconButton
          compact
          label="Check for changes"
          title="Check S3 for changes now"
          disabled={isBusy || !active}
          onClick={() => refresh(drive)}
        >
          <RefreshCw />
        </IconButton>
        <p
          role="status"
          className={mergeClassNames(
            'wrap-anywhere min-w-0 flex-1 px-1 text-xs',
            said ? toneClasses[said.tone] : 'text-muted',
          )}
        >
          {said?.text ?? describeDriveSessionActivity(counters)}
        </p>
        {!isLeaving && (
          <Button
            variant="ghost"
            size="sm"
            className="text-danger"
            disabled={isBusy}
            onClick={() => askToRemove(drive)}
          >
            Remove
          </Button>
        )}
      </div>
      {isLeaving && <DriveRemoval drive={drive} drives={drives} />}
    </li>
  );
}

/** Why something does not work in a drive: the file manager itself does not say. */
function DriveNotices({ drive, drives: { app, openApprovalSettings } }: Props) {
  // `writesBlocked` is separate from the drive's own `readOnly`, so a drive whose switch allows
  // changes can still show this notice.
  const { profile, writesBlocked, needsApproval, counters } = drive;
  // No timer removes an issue: it leaves the notice when the card renders again after its 30
  // minutes are over.
  const issues = recentDriveIssues(counters);
  // Without a locale the format follows the user's own, so the same issue may read 14:05 or 02:05
  // PM.
  const time = new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' });
  return (
    <>
      {writesBlocked && (
        <InlineNotice variant="warning" title="Changes are blocked by this profile's read-only mode">
          {profile ? `“${visibleName(profile)}”` : 'This profile'} has read-only mode turned on in Corvane, so
          saves, new files, renames and deletes in {app} are refused. Nothing on S3 changes. Turn read-only
          off in Operate → Guardrails, then make the change again.
        </InlineNotice>
      )}
      {issues.length > 0 && (
        <InlineNotice
          variant="warning"
          title={`${app} couldn't finish ${issues.length === 1 ? 'an action' : `${issues.length} actions`} in this drive`}
        >
          <ul className="grid gap-1">
            {issues.map(({ action, name, message, at }) => (
              <li key={`${action} ${name} ${at}`}>
                {action} “{visibleName(name)}” ({time.format(new Date(at))}): {message}
              </li>
            ))}
          </ul>
        </InlineNotice>
      )}
      {needsApproval && (
        <InlineNotice variant="warning" title="macOS is waiting for your OK">
          New Finder drives don't sync until you allow them: {approvalPath}. Until then the folder stays
          empty.
          <NoticeButton onClick={openApprovalSettings}>Open System Settings</NoticeButton>
        </InlineNotice>
      )}
    </>
  );
}
