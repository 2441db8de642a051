import type { Protocol } from 'devtools-protocol';
import type { Session } from '../browser/browser.ts';

const objectGroup = 'files';

/** Tells the standing script of the page the local paths of its `files`, and lets it go on. */
export async function answerFilePaths(
  session: Session,
  { callFrames }: Protocol.Debugger.PausedEvent,
): Promise<void> {
  const [frame] = callFrames;
  try {
    if (frame?.functionName !== 'pathsForFiles') return;
    const { callFrameId } = frame;
    const { result: files } = await session.send('Debugger.evaluateOnCallFrame', {
      callFrameId,
      expression: 'files',
      objectGroup,
    });
    if (!files.objectId) return;
    const { result: entries } = await session.send('Runtime.getProperties', {
      objectId: files.objectId,
      ownProperties: true,
    });
    const paths: string[] = [];
    await Promise.all(
      entries.map(async ({ name, value }) => {
        if (value?.objectId) paths[Number(name)] = await pathOf(session, value.objectId);
      }),
    );
    await session.send('Debugger.evaluateOnCallFrame', {
      callFrameId,
      expression: `paths = ${JSON.stringify(paths)}`,
    });
  } catch {
    // The page keeps the empty list, which says that there are none.
  } finally {
    // First: the script may stand still again at once, and have the next files looked at.
    session.send('Runtime.releaseObjectGroup', { objectGroup }).catch(() => {});
    await session.send('Debugger.resume', {}).catch(() => {});
  }
}

/** The empty string for what is no file of this computer. */
async function pathOf(session: Session, objectId: string): Promise<string> {
  try {
    return (await session.send('DOM.getFileInfo', { objectId })).path;
  } catch {
    return '';
  }
}
