/*
 * Shows the source files of a Lambda function and lets the code of a single-file one be edited and
 * redeployed. The draft belongs to the parent: with `edited` undefined the files are shown
 * read-only, with a value the editor appears, and typing or cancelling goes back up through
 * `onEdit`. The code has to be read first, because both the draft and the reasons against editing
 * come from that reading.
 */
import type { SourceFile as File, FunctionDetails } from '@corvane/bridge/lambda/functions.ts';
import { useState } from 'react';
import { ReadFailure } from '../../bucket-settings/index.ts';
import { Badge, Button, ChoiceField, ObstacleButton, PageState } from '../../ui/index.ts';
import { confirmDiscardHandler } from '../../window/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import { LambdaCodeEditor } from '../editor/LambdaCodeEditor.tsx';
import { SourceFile } from '../editor/SourceFile.tsx';
import { functionPlaceOf } from '../functionPlace.ts';
import { type EditedCode, hasMoreFiles, useCodeDeployment, useFunctionCode } from './useFunctionCode.ts';

interface Props {
  functionArn: string;
  configuration: FunctionDetails;
  /**
   * Holds the typed code, the code it started from and the revision it was read at. Undefined
   * means that nobody is editing.
   */
  edited: EditedCode | undefined;
  onEdit: (edited: EditedCode | undefined) => void;
}

/** The files of a function. One that has only its handler can be edited here. */
export function FunctionCode({ functionArn, configuration, edited, onEdit }: Props) {
  const reading = useFunctionCode(functionArn);
  const readOnly = useReadOnlyRefusal();
  // Called before the early returns below, since React needs the same hooks in the same order on
  // each render. The callback drops the draft, which brings the file view back.
  const { run, isPending } = useCodeDeployment(functionArn, reading, () => onEdit(undefined));
  if (reading.isPending) return <PageState variant="loading" title="Downloading function code..." />;
  if (reading.isLoadingError)
    return <ReadFailure what="the function's code" permission="lambda:GetFunction" reading={reading} />;
  // Edit copies `revisionId` into the draft, and typing spreads the old draft. The draft so keeps
  // the revision it began with, even if a later reading brings another one.
  const { files, singleFile, revisionId } = reading.data;
  const [file] = files;
  // SourceFiles takes `files[0]` without a check, so an empty list must end here.
  if (!file) return <PageState variant="empty" title="No source files found in deployment package" />;

  const { qualifier } = functionPlaceOf(functionArn);
  // The first reason that applies wins. A package with several files reports that even under a
  // read-only profile, and a single file behind the alias "live" gets the sentence that names
  // "live". Undefined means that nothing stands in the way.
  const obstacle = !singleFile
    ? hasMoreFiles
    : qualifier
      ? `The trigger runs "${qualifier}" of this function, which an edit would not reach.`
      : readOnly?.message;
  const cancel = async () => {
    if (await confirmDiscardHandler()) onEdit(undefined);
  };
  return (
    <div className="grid gap-3">
      <div className="flex items-center gap-2">
        <Badge variant="outline">{configuration.runtime}</Badge>
        <Badge variant="outline">{configuration.memorySize}MB</Badge>
        <Badge variant="outline">{configuration.timeout}s timeout</Badge>
        <Badge variant="outline">{configuration.handler}</Badge>
        <span className="flex-1" />
        {edited ? (
          <>
            <Button variant="outline" size="sm" disabled={isPending} onClick={cancel}>
              Cancel Edit
            </Button>
            <Button size="sm" loading={isPending} loadingText="Deploying…" onClick={() => run(edited)}>
              Redeploy
            </Button>
          </>
        ) : (
          <ObstacleButton
            variant="outline"
            size="sm"
            obstacle={obstacle}
            onClick={() => onEdit({ code: file.content, original: file.content, revisionId })}
          >
            Edit
          </ObstacleButton>
        )}
      </div>
      {!singleFile && (
        <p className="text-muted text-xs">
          Read-only: this package includes dependencies or several files. Redeploy it from Lambda Builder.
        </p>
      )}
      {edited ? (
        <LambdaCodeEditor
          value={edited.code}
          // What is typed while it is deployed would get lost.
          {...(!isPending && { onChange: (code) => onEdit({ ...edited, code }) })}
          runtime={configuration.runtime}
        />
      ) : (
        <SourceFiles files={files} />
      )}
    </div>
  );
}

/** Shows one of the files, beginning with the first. */
function SourceFiles({ files }: { files: File[] }) {
  // Keeps the path and not the file, so the content comes from the current `files` after a new
  // reading.
  const [path, setPath] = useState(files[0]!.path);
  // If "b.js" was chosen and a new reading has just "a.js", `find` gives undefined and "a.js" is
  // shown. The markup below uses `file.path` and not `path`, so that the label and the content
  // stay together.
  const { content, ...file } = files.find((each) => each.path === path) ?? files[0]!;
  return (
    <>
      {files.length > 1 ? (
        <ChoiceField
          label="File"
          choices={Object.fromEntries(files.map((each) => [each.path, each.path]))}
          value={file.path}
          onChange={setPath}
        />
      ) : (
        <p className="wrap-anywhere select-text font-mono text-code text-muted">{file.path}</p>
      )}
      <SourceFile path={file.path} content={content} />
    </>
  );
}
