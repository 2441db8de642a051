/*
 * Lists the access points of a bucket and lets the user create, delete and select them. The list
 * comes from one read; `useListChanges` runs creation and deletion and says whether the form is
 * open and whether a change is under way. Either change waits until the list has been read again
 * before it reports success. The selected name decides under which card the policy is shown, so at
 * most one is open. On a read-only profile the cards and policies stay visible, while creating and
 * deleting are disabled.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Waypoints } from 'lucide-react';
import { Fragment, useState } from 'react';
import { askToConfirm } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { AddButton } from '../setting/AddButton.tsx';
import { SettingList } from '../setting/SettingList.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useDraft } from '../setting/useDraft.ts';
import { useListChanges } from '../setting/useListChanges.ts';
import { AccessPointCard } from './AccessPointCard.tsx';
import { type AccessPointDraft, AccessPointForm } from './AccessPointForm.tsx';
import { AccessPointPolicy } from './AccessPointPolicy.tsx';
import { useAccessPoints, useCreateAccessPoint, useDeleteAccessPoint } from './useAccessPoints.ts';

/**
 * Leaves out `blocksPublic`, so clearing the form after a creation names only the two texts and
 * not the switch.
 */
const emptyDraft = { name: '', vpcId: '' };

/** Further ways into a bucket, each with rules of its own. */
export function AccessPointsSection({ bucketName }: { bucketName: string }) {
  const reading = useAccessPoints(bucketName);
  const isReadOnly = useReadOnlyProfileGuard();
  const create = useCreateAccessPoint();
  const remove = useDeleteAccessPoint();
  const [draft, changeDraft] = useDraft<AccessPointDraft>({ ...emptyDraft, blocksPublic: true });
  // Holds the name and not the point itself, so the selection survives a new reading of the list.
  // Undefined means that no policy is shown.
  const [selected, setSelected] = useState<string>();
  // The change itself has it read again.
  const untilShown = () => reading.refetch({ cancelRefetch: false });
  const changes = useListChanges({
    async add() {
      const { name, vpcId, blocksPublic } = draft;
      // If this throws, the lines below do not run, and what the user typed is still in the draft.
      // The one switch sets all four flags, so they are either all true or all false.
      await create({
        bucketName,
        name: name.trim(),
        vpcId: vpcId.trim() || undefined,
        publicAccessBlock: {
          blockPublicAcls: blocksPublic,
          blockPublicPolicy: blocksPublic,
          ignorePublicAcls: blocksPublic,
          restrictPublicBuckets: blocksPublic,
        },
      });
      // Waits for the list first, so that the new point is there when the message says so. With
      // `cancelRefetch: false`, a read that is already running is joined and not started over.
      await untilShown();
      changeDraft(emptyDraft);
      return { title: 'Created', message: `Access point '${visibleName(name)}' created` };
    },
    async remove(name: string) {
      await remove({ bucketName, name });
      await untilShown();
      // Looks at the selection as it is now, as the user may have moved on during the deletion. If
      // guests was deleted while press is selected, press stays open.
      setSelected((shown) => (shown === name ? undefined : shown));
      return { title: 'Deleted', message: `Access point '${name}' deleted` };
    },
  });
  return (
    <SettingReading
      reading={reading}
      what="access points"
      permission="s3:ListAccessPoints"
      loadingText="Loading access points..."
    >
      {(points) => (
        <>
          {isReadOnly && <ReadOnlyReason what="changing bucket settings" />}
          <SettingList
            ref={changes.list}
            title="Access Points"
            count={points.length}
            icon={Waypoints}
            nothing="No access points for this bucket."
            actions={
              <AddButton
                isOpen={changes.isFormOpen}
                disabled={isReadOnly}
                onClick={() => changes.openForm(!changes.isFormOpen)}
              >
                Create
              </AddButton>
            }
            form={
              changes.isFormOpen && <AccessPointForm draft={draft} onChange={changeDraft} {...changes.form} />
            }
          >
            <ul className="grid gap-2">
              {points.map((point) => (
                <Fragment key={point.name}>
                  <AccessPointCard
                    point={point}
                    isSelected={point.name === selected}
                    isHeld={isReadOnly || changes.isChanging}
                    onToggle={() => setSelected(point.name === selected ? undefined : point.name)}
                    onDelete={async () => {
                      // The question comes before `changes.remove`, so a declined one starts no
                      // change at all.
                      if (await askToDelete(point.name, bucketName)) await changes.remove(point.name);
                    }}
                  />
                  {point.name === selected && (
                    <li>
                      <AccessPointPolicy bucketName={bucketName} point={point} />
                    </li>
                  )}
                </Fragment>
              ))}
            </ul>
          </SettingList>
        </>
      )}
    </SettingReading>
  );
}

/**
 * Resolves to true only when the user confirms. The name of the bucket is passed in so that the
 * question can say what stays and what is lost.
 */
function askToDelete(name: string, bucketName: string): Promise<boolean> {
  return askToConfirm({
    title: 'Delete access point?',
    message: `Whoever reaches ${visibleName(bucketName)} through ${name} is shut out at once, and its policy is lost. The bucket and its objects stay.`,
    confirmLabel: 'Delete access point',
  });
}
