/*
 * Shows the grants of an ACL as a table, with a form to add one and a button on each row to remove
 * one. The grants belong to the caller: each edit builds a new list and gives it to `onChange`,
 * and the table changes when that list comes back as a prop. Only whether the form is open is kept
 * here.
 */
import type { AclGrant } from '@corvane/bridge/permissions/acl.ts';
import { Users } from 'lucide-react';
import { useRef, useState } from 'react';
import { AddButton, CardButton, SettingList } from '../../bucket-settings/index.ts';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../ui/index.ts';
import { AccountName } from './AccountName.tsx';
import { aclGranteeLabel } from './aclGranteeLabel.ts';
import { GrantForm } from './GrantForm.tsx';

interface Props {
  grants: readonly AclGrant[];
  onChange: (grants: readonly AclGrant[]) => void;
}

/** Who may do what by an ACL, to add to and to remove from. */
export function GrantList({ grants, onChange }: Props) {
  const [isFormOpen, setIsFormOpen] = useState(false);
  // Something that outlasts the rows, to put the focus on after a removal.
  const list = useRef<HTMLDivElement>(null);
  // Goes by position, because equal grants can stand in the list twice and only the clicked one
  // may go. `toSpliced` copies: of three grants, index 1 leaves the first and the third, and the
  // caller's list is untouched.
  const remove = (index: number) => {
    onChange(grants.toSpliced(index, 1));
    // The button that had the focus is gone.
    list.current?.focus();
  };
  return (
    <SettingList
      ref={list}
      title="Grants"
      icon={Users}
      count={grants.length}
      nothing="No grants added. Click &quot;Add Grant&quot; to add one."
      actions={
        <AddButton isOpen={isFormOpen} onClick={() => setIsFormOpen(!isFormOpen)}>
          Add Grant
        </AddButton>
      }
      form={
        isFormOpen && (
          <GrantForm
            onAdd={(grant) => {
              // Adds at the end, so the positions of the rows before it stay as they are.
              onChange([...grants, grant]);
              setIsFormOpen(false);
            }}
            onCancel={() => setIsFormOpen(false)}
          />
        )
      }
    >
      <div className="rounded-md border border-line">
        <Table>
          <TableHeader>
            <TableRow>
              <TableHead>Grantee</TableHead>
              <TableHead>Permission</TableHead>
              <TableHead className="w-0">Actions</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {grants.map(({ grantee, permission }, index) => {
              // Used for the row and for the button's label, which tells the buttons apart for
              // screen readers. Where the label is the ID itself, `AccountName` shows it once.
              const name = aclGranteeLabel(grantee);
              return (
                // biome-ignore lint/suspicious/noArrayIndexKey: a list can have the same grant twice
                <TableRow key={index}>
                  <TableCell className="py-2">
                    <AccountName id={grantee.id} displayName={name} />
                  </TableCell>
                  <TableCell className="select-text">{permission}</TableCell>
                  <TableCell className="text-right">
                    <CardButton label={`Remove ${permission} of ${name}`} onClick={() => remove(index)} />
                  </TableCell>
                </TableRow>
              );
            })}
          </TableBody>
        </Table>
      </div>
    </SettingList>
  );
}
