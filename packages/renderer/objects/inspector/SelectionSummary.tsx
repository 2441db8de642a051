/*
 * Sums up the checked items with their count, total size, storage classes and first keys, and
 * offers tagging, deleting and clearing. Everything is worked out from the items on each render,
 * so there is no state to keep in step. Folders count towards some of these figures and are left
 * out of others.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Tag, Trash2 } from 'lucide-react';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Badge, Button, ItemName, PropertyRow, Section } from '../../ui/index.ts';
import type { ObjectListItem, OpenTool } from '../../window/index.ts';
import { countDeletionItems } from '../delete/deletionItems.ts';

interface Props {
  /** Two or more files, and any folders. */
  items: readonly ObjectListItem[];
  /**
   * Tagging passes its files along, while deletion is opened without any items.
   */
  openTool: OpenTool;
  onClear: () => void;
}

/**
 * The longest list of keys that is drawn. With 25 files, 20 are shown, followed by a line for 5
 * more.
 */
const mostKeys = 20;

/** The checked files and folders as one. */
export function SelectionSummary({ items, openTool, onClear }: Props) {
  // Used for the storage classes, the listed keys and the tag editor. The count, the total size
  // and the Delete button work on all items, folders included.
  const files = items.filter(({ isFolder }) => !isFolder);
  // Only undefined is dropped, so a size of 0 counts as known. Sizes of 10, undefined and 0 leave
  // two known ones, a total of 10 and one unknown.
  const sizes = items.map(({ size }) => size).filter((size) => size !== undefined);
  const unknown = items.length - sizes.length;
  // The starting 0 matters: without it, reduce would throw when no size is known.
  const total = sizes.reduce((sum, size) => sum + size, 0);
  // Missing classes are dropped and the rest kept once each, in order of first appearance:
  // STANDARD, none, GLACIER, STANDARD gives STANDARD and GLACIER. Being unique, the names can
  // serve as React keys below.
  const classes = [...new Set(files.map(({ storageClass }) => storageClass).filter(Boolean))];
  return (
    <div className="divide-y divide-line *:py-3">
      <div>
        <PropertyRow label="Count" value={countDeletionItems(items)} />
        <PropertyRow
          label="Total size"
          value={
            <span className="flex flex-wrap items-center gap-2">
              <span title={`${formatCount(total)} bytes`}>{formatObjectSize(total)}</span>
              {unknown > 0 && (
                <Badge
                  variant="outline"
                  title="Some selected objects don't have a known size yet — the total is a lower bound."
                >
                  {formatCount(unknown)} unknown
                </Badge>
              )}
            </span>
          }
        />
        <PropertyRow
          label="Storage class"
          value={
            classes.length > 0 && (
              <span className="flex flex-wrap gap-1">
                {classes.map((name) => (
                  <Badge key={name} variant="secondary" title={name} className="block max-w-full truncate">
                    {name}
                  </Badge>
                ))}
              </span>
            )
          }
        />
        <div className="mt-3 flex flex-wrap gap-1.5">
          <Button
            size="sm"
            variant="outline"
            title="Open the bulk-tag editor for all selected objects"
            onClick={() => openTool('selection-tag', { items: files })}
          >
            <Tag />
            Edit tags
          </Button>
          <Button
            size="sm"
            variant="outline"
            className="text-danger"
            onClick={() => openTool('selection-delete')}
          >
            <Trash2 />
            Delete {formatCount(items.length)}
          </Button>
          <Button
            size="sm"
            variant="ghost"
            title={`Clear all ${formatCount(items.length)} selected objects`}
            onClick={onClear}
          >
            Clear selection
          </Button>
        </div>
      </div>
      <Section title="Selected keys">
        {files.length > mostKeys && (
          <p className="text-muted text-xs">
            (showing {mostKeys} of {formatCount(files.length)})
          </p>
        )}
        <ul className="mt-1 font-mono text-code">
          {files.slice(0, mostKeys).map(({ key }) => (
            <li key={key} title={visibleName(key)} className="leading-6">
              <ItemName name={key} />
            </li>
          ))}
        </ul>
        {files.length > mostKeys && (
          <p className="mt-1 text-muted text-xs">…and {formatCount(files.length - mostKeys)} more</p>
        )}
      </Section>
    </div>
  );
}
