/*
 * Lists the files of a deployed package and, if its entry file is known, shows that file's code in
 * an editor that is given no change handler.
 */
import type { RedeployPackage } from '@corvane/bridge/lambda/redeploy.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { InlineNotice } from '../../ui/index.ts';
import { LambdaCodeEditor } from '../editor/LambdaCodeEditor.tsx';

/**
 * Caps the rows for packages with thousands of files. With 60 files, 50 are listed and a last row
 * says "…and 10 more"; with exactly 50 there is no such row.
 */
const MOST_LISTED = 50;

/** Shows a package that goes back to AWS as it is. */
export function DeployedPackage({ content, runtime }: { content: RedeployPackage; runtime: string }) {
  // Paths serve as the keys of the rows, so they have to differ from each other.
  const { files, handler, entryFile, entryCode } = content;
  return (
    <>
      <InlineNotice>
        Redeploying the deployed package as-is ({formatCount(files.length)} files, handler {handler}), so
        dependencies and other modules are kept. Code can't be edited here; settings, permissions and the
        trigger can.
      </InlineNotice>
      <ul
        aria-label="Files of the package"
        // So that the keyboard can scroll it.
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
        tabIndex={0}
        className="max-h-40 overflow-y-auto rounded-md border border-line bg-canvas px-3 py-2 font-mono text-xs"
      >
        {files.slice(0, MOST_LISTED).map((path) => (
          <li key={path} className="wrap-anywhere">
            {path}
          </li>
        ))}
        {files.length > MOST_LISTED && <li>…and {formatCount(files.length - MOST_LISTED)} more</li>}
      </ul>
      {entryFile && <LambdaCodeEditor runtime={runtime} value={entryCode} />}
    </>
  );
}
