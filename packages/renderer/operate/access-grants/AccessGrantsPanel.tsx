/*
 * Shows the S3 Access Grants of one Region and lets the user add, test and delete them. The panel
 * settles the Region, `Grants` reads what exists there, and `GrantList` passes each grant to a
 * `GrantCard`. Changes go through `useGrantChanges`, whose create and delete name the key that the
 * list is read under. On a server that is S3-compatible but not AWS, nothing is read and a notice
 * stands in place of the list.
 */
import type { AccessGrant, AccessGrantsLocation } from '@corvane/bridge/permissions/accessGrants.ts';
import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import {
  AddButton,
  CardButton,
  SettingCard,
  SettingList,
  SettingReading,
  useSettingChange,
} from '../../bucket-settings/index.ts';
import {
  NeedsAws,
  RegionSelect,
  useEffectiveRegion,
  useProviderCapabilities,
} from '../../connections/index.ts';
import { useRead } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { askToConfirm, Badge, Button, ExactName, InlineNotice } from '../../ui/index.ts';
import { useReadOnlyProfileGuard, WorkbenchPanel } from '../../workbench/index.ts';
import { GrantForm } from './GrantForm.tsx';
import { grantsKey, useGrantChanges } from './useGrantChanges.ts';

/** Who may reach which folders, without a policy for each of them. */
export function AccessGrantsPanel() {
  // With `||` an empty Region falls back to us-east-1 too, which `??` would let through.
  const selectedRegion = useEffectiveRegion() || 'us-east-1';
  // Undefined until the user picks a Region here. Until then the panel follows the effective
  // Region, and afterwards the pick wins.
  const [chosen, choose] = useState<string>();
  // The Region is also the React key of `Grants`, so another Region mounts the list anew. An open
  // form or a test result of the old Region does not carry over.
  const region = chosen ?? selectedRegion;
  const { isCompatible } = useProviderCapabilities();
  return (
    <WorkbenchPanel
      panel="access-grants"
      title="S3 Access Grants"
      description="Give people and roles of your company a folder or a single file, without writing a policy."
      actions={
        !isCompatible && (
          <RegionSelect
            label="Region of the grants"
            title="Grants are in the Region of the buckets that they are for"
            region={region}
            onChange={choose}
          />
        )
      }
    >
      {isCompatible ? (
        <NeedsAws feature="Access Grants" description="Your server has no such thing." icon={<KeyRound />} />
      ) : (
        <Grants key={region} region={region} />
      )}
    </WorkbenchPanel>
  );
}

/**
 * Tells apart an account without an Access Grants instance in the Region from one that has an
 * instance but no grants. The first gets a notice and no way to add a grant, the second an empty
 * list.
 */
function Grants({ region }: { region: string }) {
  // The key begins with `grantsKey`, which the changes name in `touches`, and ends with the
  // Region, so that the answers of two Regions are not mixed up.
  const reading = useRead({
    key: [...grantsKey, region],
    request: () => api.zavuAccessGrantsList({ region }),
    reason: 'The grants could not be listed',
    isGlobal: true,
    staleTime: 0,
  });
  return (
    <SettingReading
      reading={reading}
      what="grants"
      permission="s3:ListAccessGrants"
      loadingText="Loading the grants"
    >
      {({ instanceExists, grants, locations }) =>
        instanceExists ? (
          <GrantList region={region} grants={grants} locations={locations} />
        ) : (
          <InlineNotice title={`This account does not use Access Grants in ${region}`}>
            Whoever runs the account begins with them in the AWS console, and registers there which buckets
            they are for.
          </InlineNotice>
        )
      }
    </SettingReading>
  );
}

interface ListProps {
  region: string;
  grants: readonly AccessGrant[];
  locations: readonly AccessGrantsLocation[];
}

/**
 * Keeps the form mounted only while it is open, so each opening starts with a fresh draft. Without
 * a registered location the button is disabled, because a grant must lie within one.
 */
function GrantList({ region, grants, locations }: ListProps) {
  const [isOpen, setOpen] = useState(false);
  // Asked once here and handed to each card, so that adding and deleting are held back together.
  const isReadOnly = useReadOnlyProfileGuard();
  return (
    <SettingList
      title="Grants"
      count={grants.length}
      icon={KeyRound}
      nothing="Nobody was given anything yet."
      actions={
        <AddButton
          isOpen={isOpen}
          disabled={isReadOnly || locations.length === 0}
          onClick={() => setOpen(!isOpen)}
        >
          New grant
        </AddButton>
      }
      notice={
        locations.length === 0 && (
          <InlineNotice>
            No bucket is registered for grants here: that is done in the AWS console first.
          </InlineNotice>
        )
      }
      form={isOpen && <GrantForm region={region} locations={locations} onClose={() => setOpen(false)} />}
    >
      <ul className="grid gap-2">
        {grants.map((grant) => (
          <GrantCard key={grant.AccessGrantId} region={region} grant={grant} isReadOnly={isReadOnly} />
        ))}
      </ul>
    </SettingList>
  );
}

/**
 * The keys are the permission values of a grant, so a new value needs a label here too.
 */
const permissions = { READ: 'Reads', WRITE: 'Writes', READWRITE: 'Reads and writes' };

interface CardProps {
  region: string;
  grant: AccessGrant;
  isReadOnly: boolean;
}

/**
 * Shows one grant with its own test and delete. Testing stays possible in a read-only account,
 * since it only asks for access, while deleting is disabled there.
 */
function GrantCard({ region, grant, isReadOnly }: CardProps) {
  // The fields of a grant may be absent, so each has a fallback. A grant without a permission is
  // shown and tested as READ.
  const { AccessGrantId: grantId = '', Grantee, Permission = 'READ', GrantScope = '' } = grant;
  const who = Grantee?.GranteeIdentifier ?? 'Somebody unknown';
  const [tested, setTested] = useState<string>();
  const { remove, test } = useGrantChanges(region);
  const removing = useSettingChange(
    async () => {
      await remove(grantId);
      return { title: 'Grant deleted', message: who };
    },
    { title: 'The grant is still there', permission: 's3:DeleteAccessGrant' },
  );
  // Asks for exactly the scope and permission of this grant, on behalf of whoever is signed in. A
  // refusal can therefore simply mean that the grant is for somebody else.
  const testing = useSettingChange(
    async () => {
      const { matchedGrantTarget, expiration } = await test({ target: GrantScope, permission: Permission });
      // Both parts of the answer are optional. Without a matched target the scope of the grant is
      // named, and without an expiration the sentence ends after the target.
      setTested(
        `AWS lets you in to ${matchedGrantTarget ?? GrantScope}${expiration ? ` until ${formatDateTime(expiration)}` : ''}.`,
      );
      // No title and message are returned, because the result is shown in the card itself.
      return undefined;
    },
    { title: 'AWS does not let you in', permission: 's3:GetDataAccess' },
  );
  // Deleting runs only after a yes. The warning about 12 hours is there because S3 Access Grants
  // hands out temporary credentials, which can last that long and outlive the grant.
  const ask = async () => {
    const isSure = await askToConfirm({
      title: 'Delete the grant?',
      message: `${who} loses access to ${GrantScope}. Who is working there keeps it for up to 12 hours.`,
      confirmLabel: 'Delete the grant',
    });
    if (isSure) await removing.run();
  };
  return (
    <SettingCard
      name={<ExactName name={GrantScope} />}
      badges={<Badge variant="outline">{permissions[Permission]}</Badge>}
      actions={
        <>
          <Button variant="outline" size="sm" loading={testing.isPending} onClick={testing.run}>
            Test
          </Button>
          <CardButton
            label={`Delete the grant for ${who}`}
            disabled={isReadOnly || removing.isPending}
            onClick={ask}
          />
        </>
      }
    >
      <span className="text-muted">{who}</span>
      {tested && <InlineNotice variant="success">{tested}</InlineNotice>}
    </SettingCard>
  );
}
