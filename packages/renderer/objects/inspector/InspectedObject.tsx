/*
 * Lays out one listed object: a head with its name and actions, then its facts, tags, annotations,
 * CloudFront URLs and versions. The list item fills the view at once, while useInspectedMetadata
 * adds metadata or an error, and restingKey, the key that the lower sections are bound to. While
 * restingKey differs from the shown key, those sections keep the former key and are invisible, so
 * passing over objects gives them no new key to ask for. Tools open through openTool with one
 * shared subject, which is altered where a tool needs other items.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { InlineTagEditor, InspectorAnnotations } from '../../bucket-settings/index.ts';
import { storageClassCostKind } from '../../cost/index.ts';
import { InspectorCloudFrontUrls } from '../../delivery/index.ts';
import { InspectorVersionsSection } from '../../history/index.ts';
import { fileKindForKey, fileKindIcons } from '../../text/fileKind.ts';
import { ExactName, mergeClassNames, PropertyRow } from '../../ui/index.ts';
import { folderOf, type ObjectListItem, type OpenTool } from '../../window/index.ts';
import { ArchivedNotice } from './ArchivedNotice.tsx';
import { addressFacts } from './describeObject.tsx';
import { InspectorActions } from './InspectorActions.tsx';
import { ObjectFacts } from './ObjectFacts.tsx';
import { QuickLink } from './QuickLink.tsx';
import { SmallPicture } from './SmallPicture.tsx';
import { isGone, useInspectedMetadata } from './useInspectedMetadata.ts';
import { useQuickLink } from './useQuickLink.ts';

interface Props {
  bucketName: string;
  item: ObjectListItem;
  openTool: OpenTool;
}

/**
 * The `*:` and divide classes reach direct children only, so a section wrapped in one more element
 * loses its padding and its line.
 */
const sections = 'divide-y divide-line *:py-3';
/** Stays in sight while the rest is scrolled, unless that would have no room then. */
const head =
  'z-10 space-y-2 border-line border-b bg-surface py-3 [@container(min-height:11rem)]:sticky [@container(min-height:11rem)]:top-0';

/** What an object is, where it can be reached, and what can be done with it. */
export function InspectedObject({ bucketName, item, openTool }: Props) {
  const { key } = item;
  const address = { bucketName, key };
  const inspected = useInspectedMetadata(bucketName, item);
  const { metadata, error, restingKey } = inspected;
  // True from the moment another key is shown until restingKey catches up with it.
  const isPassing = restingKey !== key;
  // Only an error that isGone accepts hides the tags, annotations and URLs. After any other
  // failure they stay usable.
  const isMissing = error !== undefined && isGone(error);
  const link = useQuickLink(address);
  // Its length is cut off the key for the heading: with the folder 'a/', 'a/b.txt' is headed
  // 'b.txt'. If nothing is left after the cut, the whole key is shown.
  const folder = folderOf(key);
  const subject = { bucketName, currentPath: folder, items: [item] };
  // The metadata's class wins, and the list's class stands in while metadata is loading, has
  // failed or names none. So an archived object gets its notice at once, and the restore tool
  // receives this class instead of the one in the item.
  const storageClass = metadata?.storageClass ?? item.storageClass;
  const Icon = fileKindIcons[fileKindForKey(key)];
  return (
    <>
      <div className={head}>
        <div className="flex items-start gap-2">
          <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-muted" />
          <h3 title={visibleName(key)} className="wrap-anywhere max-h-15 min-w-0 overflow-y-auto">
            <ExactName name={key.slice(folder.length) || key} className="font-medium font-sans text-sm" />
          </h3>
        </div>
        <InspectorActions subject={subject} openTool={openTool} link={link} />
      </div>
      <div className={sections}>
        <div className="space-y-3">
          {link.url && <QuickLink url={link.url} onDismiss={link.dismiss} />}
          {storageClassCostKind(storageClass) === 'archived' && (
            <ArchivedNotice
              object={address}
              isPassing={isPassing}
              onRestore={() => openTool('object-restore', { ...subject, items: [{ ...item, storageClass }] })}
            />
          )}
          <SmallPicture key={key} bucketName={bucketName} item={item} isPassing={isPassing} />
          <div>
            {addressFacts(address).map((fact) => (
              <PropertyRow key={fact.label} {...fact} />
            ))}
          </div>
        </div>
        <ObjectFacts item={item} {...inspected} />
      </div>
      {/* Whoever only passes by sees nothing of another object, and asks for nothing. */}
      <div className={mergeClassNames('*:border-line *:border-t', isPassing && 'invisible')}>
        {/* An object that is gone has no tags, but a history that may bring it back. */}
        <div key={restingKey} className={mergeClassNames(sections, isMissing && 'hidden')}>
          <InlineTagEditor
            bucketName={bucketName}
            objectKey={restingKey}
            onOpenTaggingModal={() => openTool('object-tags', subject)}
          />
          <InspectorAnnotations
            bucketName={bucketName}
            objectKey={restingKey}
            objectETag={metadata?.eTag}
            onQuery={(draft) => openTool('athena', { ...subject, items: [], draft })}
          />
          <InspectorCloudFrontUrls bucketName={bucketName} objectKey={restingKey} />
        </div>
        <div className={sections}>
          <InspectorVersionsSection
            bucketName={bucketName}
            objectKey={restingKey}
            isGone={isMissing}
            onOpenTimeTravel={() => openTool('time-travel', { ...subject, items: [] })}
          />
        </div>
      </div>
    </>
  );
}
