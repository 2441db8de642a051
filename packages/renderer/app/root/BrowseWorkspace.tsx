import { useStore } from 'zustand';
import { BucketObjectsList } from '../../objects/index.ts';
import type { WorkspaceProps } from '../../window/index.ts';
import { forgetToolRequest, navigationStore, selectBucketLocation } from './navigation.ts';

/** The selected bucket's files. A request for a tool draws this alone anew, not the whole window. */
export function BrowseWorkspace({ selectedBucket, currentPath }: WorkspaceProps) {
  const toolRequest = useStore(navigationStore, (state) => state.toolRequest);
  return (
    <BucketObjectsList
      selectedBucket={selectedBucket}
      currentPath={currentPath}
      requestedTool={toolRequest}
      onToolOpened={forgetToolRequest}
      onCurrentPathChange={(folder) => selectBucketLocation(selectedBucket, folder)}
    />
  );
}
