import type { ObjectListItem, OpenTool } from '../../window/index.ts';

export interface InspectorPaneProps {
  bucketName: string;
  /** The object that is looked at. */
  item: ObjectListItem | undefined;
  /** What is checked in the list; two or more files are summed up in place of the one object. */
  selectedItems: readonly ObjectListItem[];
  onClose: () => void;
  openTool: OpenTool;
  onClearSelection: () => void;
}
