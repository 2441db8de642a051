/*
 * Shows origin access controls in a table with a delete button per row. Pressing one only reports
 * the control through `onDelete`; asking for confirmation and deleting are left to the caller.
 */
import type { OriginAccessControl } from '@corvane/bridge/delivery/distributions.ts';
import {
  Button,
  DataTable,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../../ui/index.ts';

interface Props {
  controls: readonly OriginAccessControl[];
  /** Without it, none can be deleted now. */
  onDelete: ((control: OriginAccessControl) => void) | undefined;
}

export function OriginAccessControlTable({ controls, onDelete }: Props) {
  // Names may be empty, so the cell falls back to "Unnamed OAC", while the button's label falls
  // back to the ID: a control with ID "E1" and no name reads "Delete OAC E1", which still tells
  // the buttons apart for a screen reader. Other empty fields become a dash.
  return (
    <DataTable className="shrink-0">
      <TableHeader>
        <TableRow>
          <TableHead>Name / ID</TableHead>
          <TableHead>Origin type</TableHead>
          <TableHead>Signing</TableHead>
          <TableHead className="text-right">Actions</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {controls.map((control) => (
          <TableRow key={control.Id}>
            <TableCell className="wrap-anywhere max-w-80 select-text whitespace-normal py-2">
              <div className="font-medium">{control.Name || 'Unnamed OAC'}</div>
              <div className="font-mono text-muted text-xs">{control.Id}</div>
              {control.Description && <div className="text-muted text-xs">{control.Description}</div>}
            </TableCell>
            <TableCell>{control.OriginAccessControlOriginType || '—'}</TableCell>
            <TableCell>
              {control.SigningBehavior || '—'} / {control.SigningProtocol || '—'}
            </TableCell>
            <TableCell className="text-right">
              <Button
                variant="outline"
                size="sm"
                aria-label={`Delete OAC ${control.Name || control.Id}`}
                disabled={!onDelete}
                onClick={() => onDelete?.(control)}
              >
                Delete
              </Button>
            </TableCell>
          </TableRow>
        ))}
      </TableBody>
    </DataTable>
  );
}
