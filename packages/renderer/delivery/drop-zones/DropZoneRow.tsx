/*
 * Draws one drop zone: name, state, limits and note, followed by its buttons, hosted pages and, on
 * request, its uploads. The row keeps no state; expansion comes from the parent and each press is
 * handed to `zoneActions` or `onExpand`. `actions` tells what is running, which blocks the
 * matching buttons. Expiry and pausing are joined into one inactive state that greys the row and
 * stops saving and hosting, while inspecting and deleting stay possible.
 */
import type { ListedDropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CloudUpload, Download, List, Trash2 } from 'lucide-react';
import {
  Badge,
  IconButton,
  ItemName,
  mergeClassNames,
  Switch,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '../../ui/index.ts';
import { formatDropZoneBytes } from './formatDropZoneBytes.ts';
import { HostedPages } from './HostedPages.tsx';
import { DropZoneUploadsList } from './uploads/DropZoneUploadsList.tsx';
import type { Actions } from './useActions.ts';
import type { ZoneActions } from './useZoneActions.ts';
import { dropZoneTimeLeft } from './zoneTimes.ts';

interface Props {
  zone: ListedDropZone;
  /** Whether everybody can open hosted pages, as far as that is known. */
  isOpen: boolean;
  /**
   * Held by the parent; the row only asks for the opposite value through `onExpand`.
   */
  isExpanded: boolean;
  onExpand: (isExpanded: boolean) => void;
  /**
   * The names 'save', 'host' and 'delete' carry no zone id, so one such action blocks that button
   * in every row sharing this object. Pausing is named with the id and blocks just its own switch.
   */
  actions: Actions;
  zoneActions: ZoneActions;
}

/** One zone with what can be done with it, its pages, and its uploads when it is expanded. */
export function DropZoneRow({ zone, isOpen, isExpanded, onExpand, actions, zoneActions }: Props) {
  const { id, bucketName, prefix, maxSizeBytes, maxFiles, allowedContentTypes, note, disabled } = zone;
  // The text is shown in the badge whatever the state. Its colour is chosen with expiry first, so
  // an expired zone is marked as such even if it is also expiring soon.
  const { text, expired, expiringSoon } = dropZoneTimeLeft(zone.expiresAt);
  // Also passed on, inverted, to the uploads list, so that list treats expired and paused zones
  // alike.
  const isInactive = expired || !!disabled;
  // For the button labels, which take plain text; the heading gives the raw name to `ItemName`
  // instead.
  const name = visibleName(zone.name);
  // `filter(Boolean)` drops what is not limited: a missing or zero `maxFiles` and the empty text
  // that joining no content types gives. With 5 files and 'image/png' the line has three parts,
  // without either just the size.
  const limits = [
    `max ${formatDropZoneBytes(maxSizeBytes)}`,
    maxFiles && `${maxFiles} files`,
    allowedContentTypes.join(', '),
  ].filter(Boolean);
  // Looks at pausing alone. An expired zone keeps the usual hint, since its switch is disabled and
  // advice to resume it would lead nowhere.
  const hintOr = (hint: string) => (disabled ? 'Resume the zone first' : hint);

  // Hosting blocks the button in all rows that share `actions`, but only the row whose id equals
  // `hostedId` shows progress. `isOpen` goes along with the host request as the row received it.
  // The `!!` before the number of hosted keys matters, because React would print a bare 0. The
  // uploads list is mounted only while the row is expanded.
  return (
    <li className={mergeClassNames('rounded-md border border-line px-3 py-2.5', isInactive && 'bg-canvas')}>
      <div className="flex items-start gap-3">
        <div className={mergeClassNames('min-w-0 flex-1', isInactive && 'text-muted')}>
          <div className="flex items-center gap-2">
            <h3 className="min-w-0 font-medium">
              <ItemName name={zone.name} />
            </h3>
            {disabled && <Badge variant="secondary">Paused</Badge>}
            <Badge variant={expired ? 'destructive' : expiringSoon ? 'secondary' : 'outline'}>{text}</Badge>
          </div>
          <p className="wrap-anywhere text-muted text-xs">
            {visibleName(`${bucketName}/${prefix}`)} · {limits.join(' · ')}
          </p>
          {note && <p className="wrap-anywhere whitespace-pre-line text-muted text-xs italic">{note}</p>}
        </div>
        <div className="flex shrink-0 items-center gap-0.5">
          <Tooltip>
            <TooltipTrigger asChild>
              {/* It would take the state of the switch for its own. */}
              <span className="mr-2 inline-flex">
                <Switch
                  aria-label={disabled ? 'Resume drop zone' : 'Pause drop zone'}
                  checked={!disabled}
                  disabled={expired || actions.isRunning(`pause ${id}`)}
                  onCheckedChange={(enabled) => zoneActions.setEnabled(zone, enabled)}
                />
              </span>
            </TooltipTrigger>
            <TooltipContent side="top">
              {disabled
                ? 'Resume — start accepting uploads again'
                : 'Pause — refuse new HTML/host requests and delete hosted public pages'}
            </TooltipContent>
          </Tooltip>
          <IconButton
            label={`Save upload page for ${name}`}
            title={hintOr('Save HTML upload page to disk')}
            disabled={isInactive || actions.isRunning('save')}
            onClick={() => zoneActions.savePage(zone)}
          >
            <Download />
          </IconButton>
          <IconButton
            label={`Host upload page for ${name}`}
            title={hintOr('Upload page to S3 + copy public URL')}
            disabled={isInactive || actions.isRunning('host')}
            loading={zoneActions.hostedId === id}
            onClick={() => zoneActions.host(zone, isOpen)}
          >
            <CloudUpload />
          </IconButton>
          <IconButton
            label={`Inspect uploads for ${name}`}
            title="Inspect uploads"
            aria-expanded={isExpanded}
            onClick={() => onExpand(!isExpanded)}
          >
            <List />
          </IconButton>
          <IconButton
            label={`Delete drop zone ${name}`}
            title="Delete drop zone"
            disabled={actions.isRunning('delete')}
            onClick={() => zoneActions.delete(zone)}
          >
            <Trash2 className="text-danger" />
          </IconButton>
        </div>
      </div>
      {!!zone.hostedKeys?.length && (
        <HostedPages zone={zone} actions={actions} onRemove={zoneActions.unhost} />
      )}
      {isExpanded && <DropZoneUploadsList zone={zone} isActive={!isInactive} />}
    </li>
  );
}
