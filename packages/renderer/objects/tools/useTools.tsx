import { type ReactNode, useContext, useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { connectionKey, useConnectionKey } from '../../connections/index.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { useToast } from '../../ui/index.ts';
import {
  type OpenTool,
  type Tool,
  type ToolDialogProps,
  type ToolSubject,
  ToolsContext,
} from '../../window/index.ts';

/** A part of the window in which tools are opened. */
interface Place {
  /** The bucket that is shown there. */
  bucketName?: string;
  offers: (tool: Tool) => boolean;
  /** Why nothing can be changed there now. */
  changeRefusal?: { title: string; message: string } | undefined;
  /** Completes what the tool works on, or says what is missing and answers undefined. */
  subjectFor: (tool: Tool, given: Partial<ToolSubject>) => ToolSubject | undefined;
  /** The items are gone, or the one item has this key now. */
  onGone?: (subject: ToolSubject, newKey: string | undefined) => void;
  clearSelection?: (subject: ToolSubject) => void;
}

/** A dialog keeps what it was opened for, wherever the window goes meanwhile. */
interface Opened extends Pick<ToolDialogProps, 'tab' | 'requestedAt'> {
  Dialog: (props: ToolDialogProps) => ReactNode;
  subject: ToolSubject;
  connection: string;
  isOpen: boolean;
  /** Counts the openings: each has a state of its own. */
  opening: number;
}

/** Opens the tools of a place, which draws the dialog. The function keeps its identity. */
export function useTools({ bucketName, offers, changeRefusal, subjectFor, onGone, clearSelection }: Place): {
  openTool: OpenTool;
  dialog: ReactNode;
} {
  const { push } = useToast();
  const { connection } = useConnectionKey();
  const [opened, setOpened] = useState<Opened>();
  const openings = useRef(0);
  const tools = useContext(ToolsContext).filter(offers);
  // biome-ignore lint/correctness/useHookAtTopLevel: these are the same tools each time, in the same order
  const actions = tools.map((tool) => tool.useAction?.(bucketName));

  const show = async ({ dialog, asksFirst }: Tool, asked: Pick<Opened, 'subject' | 'tab'>) => {
    if (asksFirst && !(await asksFirst())) return;
    const opening = ++openings.current;
    const request = { ...asked, requestedAt: performance.now(), connection: connectionKey(), opening };
    try {
      const Dialog = await dialog!();
      // Another tool may have been asked for meanwhile.
      if (opening === openings.current) setOpened({ ...request, Dialog, isOpen: true });
    } catch (error) {
      push({ variant: 'error', title: 'This dialog cannot be shown', message: messageOf(error, '') });
    }
  };

  const { openTool, tellGone, tellDone } = useSteady({
    openTool(id: string, { tab, ...given }: Parameters<OpenTool>[1] = {}) {
      const tool = tools.find((tool) => tool.id === id);
      if (!tool) return;
      if (tool.changes && changeRefusal) return push(changeRefusal);
      const subject = subjectFor(tool, given);
      const refusal = subject && tool.refusal?.(subject);
      if (refusal) push(refusal);
      else if (subject && tool.dialog) void show(tool, { subject, tab });
      else if (subject) actions[tools.indexOf(tool)]?.(subject);
    },
    // The browser may have moved on since the dialog began its work.
    tellGone: (subject: ToolSubject, newKey: string | undefined) => onGone?.(subject, newKey),
    tellDone: (subject: ToolSubject) => clearSelection?.(subject),
  });
  // What was asked for on one connection is not done on another, and does not come back with its own. A dialog that
  // only faded would ask the other one about its bucket.
  if (opened && opened.connection !== connection) setOpened(undefined);
  if (!opened) return { openTool, dialog: null };

  const { Dialog, subject, tab, requestedAt, opening } = opened;
  const close = () =>
    // Another dialog may have been opened meanwhile.
    setOpened((current) => (current?.opening === opening ? { ...current, isOpen: false } : current));
  const [first] = subject.items;
  return {
    openTool,
    dialog: (
      <Dialog
        key={opening}
        {...subject}
        objectKey={first?.key ?? ''}
        size={first?.size}
        tab={tab}
        requestedAt={requestedAt}
        isOpen={opened.isOpen}
        onOpenChange={(next) => next || close()}
        openTool={openTool}
        onGone={(newKey) => tellGone(subject, newKey)}
        clearSelection={() => tellDone(subject)}
      />
    ),
  };
}
