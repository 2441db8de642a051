/*
 * Renders the row of controls above a dashboard: the select, the refresh button, and the buttons
 * to create, delete and switch. It holds no state: what is shown and what is pending come in as
 * props, and each click goes back through a callback. Delete and the switch exist only while a
 * dashboard is shown. Create and delete name an obstacle when they cannot be used.
 */
import type { StorageLensDashboard } from '@corvane/bridge/bucket-settings/storageLens.ts';
import { DEFAULT_STORAGE_LENS_ID } from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Plus, Power, RefreshCw, Trash2 } from 'lucide-react';
import {
  Button,
  IconButton,
  mergeClassNames,
  ObstacleButton,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '../../ui/index.ts';

interface Props {
  dashboards: readonly StorageLensDashboard[];
  /**
   * Undefined while the list is loading, has failed to load or is empty. The select then has no
   * value to show.
   */
  shown: StorageLensDashboard | undefined;
  onChoose: (id: string) => void;
  /**
   * Only the part of the list's reading that the refresh button needs.
   */
  reading: { isFetching: boolean; refetch: () => unknown };
  isReadOnly: boolean;
  isCreating: boolean;
  /** Opens the form for a new one, or closes it. */
  onCreate: () => void;
  isToggling: boolean;
  /**
   * Gets the dashboard as it is before the switch, so the receiver works out the new state from
   * `isEnabled`.
   */
  onToggle: (dashboard: StorageLensDashboard) => void;
  isDeleting: boolean;
  /**
   * Takes no dashboard, unlike `onToggle`: it only asks for deletion, and the parent confirms it
   * for the one that is shown.
   */
  onDelete: () => void;
}

const readOnly = 'This profile is read-only. You can allow changes above the list of objects.';

/** Chooses a dashboard, and has what can be done with it. */
export function DashboardToolbar({
  dashboards,
  shown,
  onChoose,
  reading,
  isReadOnly,
  isCreating,
  onCreate,
  isToggling,
  onToggle,
  isDeleting,
  onDelete,
}: Props) {
  // False when nothing is shown, since `undefined` does not equal the default id.
  const isDefault = shown?.id === DEFAULT_STORAGE_LENS_ID;
  // A reason for the delete button alone. The read-only reason goes before it there, so the
  // default dashboard in a read-only profile gives that one first.
  const keptDefault = isDefault
    ? "AWS doesn't allow deleting the default dashboard; disable it instead."
    : undefined;
  return (
    <div className="flex flex-wrap items-center gap-2">
      <h3 className="sr-only">Dashboards</h3>
      <Select value={shown?.id ?? ''} disabled={dashboards.length === 0} onValueChange={onChoose}>
        <SelectTrigger aria-label="Dashboard" className="w-80 max-w-full">
          <SelectValue placeholder="Select a configuration" />
        </SelectTrigger>
        <SelectContent>
          {dashboards.map((dashboard) => (
            <SelectItem key={dashboard.id} value={dashboard.id}>
              <DashboardName {...dashboard} />
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      <IconButton
        label="Refresh configurations"
        loading={reading.isFetching}
        onClick={() => reading.refetch()}
      >
        <RefreshCw aria-hidden />
      </IconButton>
      <div className="ml-auto flex flex-wrap gap-2">
        <ObstacleButton
          variant="outline"
          obstacle={isReadOnly ? readOnly : undefined}
          aria-expanded={isCreating}
          onClick={onCreate}
        >
          <Plus aria-hidden />
          Create configuration
        </ObstacleButton>
        {shown && (
          <>
            <ObstacleButton
              variant="outline"
              obstacle={isReadOnly ? readOnly : keptDefault}
              loading={isDeleting}
              onClick={onDelete}
            >
              <Trash2 aria-hidden />
              Delete
            </ObstacleButton>
            <Button variant="outline" loading={isToggling} onClick={() => onToggle(shown)}>
              {!isToggling && <Power aria-hidden />}
              {shown.isEnabled ? 'Disable' : 'Enable'}
            </Button>
          </>
        )}
      </div>
    </div>
  );
}

/**
 * The coloured dot is hidden from assistive technology, so the state is repeated as text that only
 * a screen reader gets. The id goes through `visibleName` and is cut off when too long, while the
 * Region keeps its full width.
 */
function DashboardName({ id, isEnabled, homeRegion }: StorageLensDashboard) {
  return (
    <span className="inline-flex max-w-full items-center gap-2 align-middle">
      <span
        aria-hidden
        className={mergeClassNames('size-2 shrink-0 rounded-full', isEnabled ? 'bg-success' : 'bg-muted')}
      />
      <span className="truncate font-medium">{visibleName(id)}</span>
      <span className="sr-only">{isEnabled ? 'enabled' : 'disabled'}</span>
      <span className="shrink-0 text-muted text-xs">{homeRegion}</span>
    </span>
  );
}
