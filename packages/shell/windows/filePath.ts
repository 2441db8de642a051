import type { Protocol } from 'devtools-protocol';
import type { Session } from '../browser/browser.ts';

/** Tells the standing script of the page the local path of its `file`, and lets it go on. */
export async function answerFilePath(
  session: Session,
  { callFrames }: Protocol.Debugger.PausedEvent,
): Promise<void> {
  const [frame] = callFrames;
  try {
    if (frame?.functionName !== 'pathForFile') return;
    const { callFrameId } = frame;
    const { result } = await session.send('Debugger.evaluateOnCallFrame', {
      callFrameId,
      expression: 'file',
    });
    if (!result.objectId) return;
    const { path } = await session.send('DOM.getFileInfo', { objectId: result.objectId });
    await session.send('Debugger.evaluateOnCallFrame', {
      callFrameId,
      expression: `path = ${JSON.stringify(path)}`,
    });
  } catch {
    // The page keeps the empty path, which says that there is none.
  } finally {
    await session.send('Debugger.resume', {}).catch(() => {});
  }
}
