import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ObjectListItem } from './objectListItem.ts';

/** What a tool works on. */
export interface ToolSubject {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  /** Files and folders of this folder; none where the tool works on the folder or the bucket itself. */
  items: readonly ObjectListItem[];
  /** How many more are selected, but hidden by the filter. */
  hiddenCount?: number;
  /** What the server has said when it refused to list the folder. */
  denial?: string;
  /** A text that the tool begins with, such as a query. */
  draft?: string;
}

/** Opens a tool by its id. What is not given is what the user selected, inspects or looks at. */
export type OpenTool = (id: string, given?: Partial<ToolSubject> & { tab?: string | undefined }) => void;

/** What the dialog of every tool is given; it takes what it needs. It is mounted anew for each opening. */
export interface ToolDialogProps extends ToolSubject {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  /** The key of the first item; empty without one. */
  objectKey: string;
  /** The size of the first item in bytes, when it is known. */
  size: number | undefined;
  /** The part of the dialog that was asked for. */
  tab: string | undefined;
  /** When the user asked for it, by `performance.now()`. */
  requestedAt: number;
  openTool: OpenTool;
  /** Tells the browser that the items are gone, or where the one item is now. */
  onGone: (newKey?: string) => void;
  /** For a dialog that has done with the selection what it was made for. */
  clearSelection: () => void;
}

/**
 * Something that can be done with an object, a selection, a folder or a bucket. What a file named `*.tool.ts` exports
 * stands in the menus and in the command palette. It is loaded at the start, its dialog when that is first shown.
 */
export interface Tool {
  /** As the catalogue's target names it. */
  id: string;
  on: 'object' | 'selection' | 'folder' | 'bucket';
  /** What the menus call it; a bucket's tools have the key of a translated text. */
  label: string;
  icon: LucideIcon;
  /** Its section in the menu of what it works on, and its place there. */
  menu?: readonly [section: number, place: number];
  /** Its place among the Inspector's buttons. */
  inspector?: number;
  /** Gives it a button of its own on each row. */
  rowButton?: { hint: string; label: (name: string) => string };
  isDestructive?: true;
  /** It only changes objects, so that a read-only profile refuses it before it asks anything. */
  changes?: true;
  /**
   * Which of the selected items it takes, and their name; all files and folders without it. A folder's tool gets those of
   * the folder that are listed, and nothing without it.
   */
  selects?: { noun: string; takes: (item: ObjectListItem) => boolean };
  /** Why it cannot be done with these. The menus leave it out then. */
  refusal?: (subject: ToolSubject) => { title: string; message: string } | undefined;
  /** A hook for what depends on more than the subject: what the menus say of it, or undefined to leave it out. */
  useOffer?: (subject: ToolSubject) => ToolOffer | undefined;
  /** Asks before the dialog opens, where that would lose something. Answers whether to go on. */
  asksFirst?: () => Promise<boolean>;
  dialog?: () => Promise<(props: ToolDialogProps) => ReactNode>;
  /** A hook that answers what the tool does, for one without a dialog. It is given the bucket that is shown, if any. */
  useAction?: (bucketName: string | undefined) => (subject: ToolSubject) => unknown;
}

/** What a menu says of a tool besides its name. */
export interface ToolOffer {
  /** Why it cannot be done now. */
  obstacle?: string | undefined;
  /** Stands at the entry's end, such as a count. */
  hint?: string | undefined;
}
