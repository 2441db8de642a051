import { Suspense } from 'react';
import { useStore } from 'zustand';
import { LazyPolicyWorkspace, PermissionsPanel } from '../../permissions/index.ts';
import { closeByEscape, SplitSeparator } from '../../ui/index.ts';
import {
  inspectorStore,
  OBJECT_PERMISSIONS_SPLIT_MAX,
  OBJECT_PERMISSIONS_SPLIT_MIN,
  type PermissionsTab,
  sendWindowEvent,
} from '../../window/index.ts';
import type { InspectorPaneProps } from './inspectorPaneProps.ts';
import { ObjectInspector } from './ObjectInspector.tsx';
import { useFocusAfter } from './useFocusAfter.ts';
import { useIsPolicyAlone } from './useIsPolicyAlone.ts';

/** The tab of the dialog that has more for each of the permissions. */
const accessControlTabs: Record<PermissionsTab, string> = {
  acl: 'acl',
  policy: 'bucket-policy',
  pab: 'public-access-block',
  cors: 'cors',
};

/** What is known of an object and what can be done with it, above who may reach its bucket. */
export function InspectorPane(props: InspectorPaneProps) {
  const { bucketName, item, selectedItems, onClose } = props;
  const isPolicyAlone = useIsPolicyAlone();
  const objectShare = useStore(inspectorStore, (state) => state.objectPermissionsSplitRatio);
  const isSelection = selectedItems.filter(({ isFolder }) => !isFolder).length > 1;
  // A folder is only the beginning that its objects' names have in common: there is nothing to say of it.
  const hasObject = isSelection || (item && !item.isFolder);
  const permissionsTab = useStore(inspectorStore, (state) => state.permissionsTab);
  const { pane, watch } = useFocusAfter(`${isPolicyAlone} ${permissionsTab}`);
  const access = {
    bucketName,
    openFullEditor: (tab: PermissionsTab) =>
      sendWindowEvent('mirelo:sidebar-action', {
        action: 'access-control',
        bucket: bucketName,
        tab: accessControlTabs[tab],
      }),
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes it from each of its controls
    <div
      ref={pane}
      {...watch}
      // Gets the focus when what had it is gone with the object.
      tabIndex={-1}
      className="-outline-offset-2 flex h-full flex-col"
      onKeyDown={closeByEscape(onClose)}
    >
      {isPolicyAlone ? (
        <Suspense>
          <LazyPolicyWorkspace {...access} onClose={onClose} />
        </Suspense>
      ) : (
        <>
          {hasObject && (
            <>
              <section
                aria-label={isSelection ? 'Selection' : 'Object'}
                className="flex min-h-0 flex-none flex-col"
                style={{ height: `${objectShare * 100}%` }}
              >
                <ObjectInspector {...props} isSelection={isSelection} />
              </section>
              <SplitSeparator
                orientation="horizontal"
                ratio={objectShare}
                bounds={[OBJECT_PERMISSIONS_SPLIT_MIN, OBJECT_PERMISSIONS_SPLIT_MAX]}
                label="Resize object inspector vs. permissions panels"
                title="Drag to resize (or use ↑/↓ keys)"
                onRatio={inspectorStore.getState().setObjectPermissionsSplitRatio}
              />
            </>
          )}
          <PermissionsPanel {...access} onClose={hasObject ? undefined : onClose} />
        </>
      )}
    </div>
  );
}
