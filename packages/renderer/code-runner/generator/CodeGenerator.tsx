/*
 * Shows a program, lets the user change and run it, and offers the SDK's setup guide on a second
 * tab. The snippet from useSnippet is handed to the choice, the editor and the status line, so
 * they work on the same program. Runs are kept in codeRunsStore, outside the component, and so
 * outlast it. Execute and Reset both empty that store first, and differ in whether the output is
 * shown afterwards.
 */
import { CodeXml, Settings } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import {
  Button,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  ToolDialogBody,
  ToolDialogFooter,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { useRun } from '../runs/useRun.ts';
import { sdkSetupGuide } from '../snippets/sdkSetupGuide.ts';
import { CodeOutput } from './CodeOutput.tsx';
import { codeRunsStore } from './codeRunsStore.ts';
import { SnippetChoice } from './SnippetChoice.tsx';
import { SnippetEditor } from './SnippetEditor.tsx';
import { SnippetStatus } from './SnippetStatus.tsx';
import { snippetLanguageLabels } from './snippetLanguages.ts';
import { useSnippet } from './useSnippet.ts';

interface Props extends Pick<ToolDialogProps, 'bucketName' | 'currentPath' | 'objectKey' | 'tab'> {
  onClose: () => void;
}

/**
 * A reply without an execution time is reported as 0ms.
 */
const notices = {
  succeeded: ({ executionTime = 0 }) => ({
    title: 'Execution Successful',
    message: `Code executed in ${executionTime}ms`,
  }),
  failedTitle: 'Execution Failed',
  failed: 'Code execution failed',
};

/** Programs that need to be compiled get more time, in milliseconds. */
const timeouts = { compiled: 600_000, other: 300_000 };

/** Chooses, shows and runs a program. */
export function CodeGenerator({ tab, onClose, ...subject }: Props) {
  // subject is what remains of the props after tab and onClose: the bucket, the path and the
  // object key.
  const snippet = useSnippet(subject);
  const { language, code } = snippet;
  const { isRunning, run } = useRun(codeRunsStore, notices);
  const { history, clear } = useStore(codeRunsStore);
  // The initial value counts only at mounting. A dialog opened again during a run, or after one,
  // therefore starts with its output in view.
  const [showsOutput, setShowsOutput] = useState(isRunning || history.length > 0);
  const [isMaximized, setMaximized] = useState(false);
  const label = snippetLanguageLabels[language];

  const execute = () => {
    // Clearing has to come before run(), or it could remove what the new run has just recorded.
    clear();
    setShowsOutput(true);
    // Go gets 600,000 ms, which is ten minutes; Python is not in the list and gets 300,000 ms,
    // which is five.
    const isCompiled = ['go', 'java', 'rust', 'csharp'].includes(language);
    void run({ code, language, timeout: isCompiled ? timeouts.compiled : timeouts.other });
  };
  // isMaximized is left as it is. The editor returns all the same, because it is hidden only while
  // the output is both shown and maximized; the next run then opens at full size again.
  const reset = () => {
    snippet.reset();
    clear();
    setShowsOutput(false);
  };
  // A tab other than "setup" opens the code, and later changes of the prop do not switch tabs, as
  // it is only a default. Execute waits until the snippet has been generated, and Reset until a
  // run has ended.
  return (
    <>
      <SnippetChoice subject={subject} snippet={snippet} />
      <ToolDialogBody className="flex overflow-hidden py-4 pr-5 [scrollbar-gutter:auto]">
        <Tabs defaultValue={tab === 'setup' ? 'setup' : 'code'} className="flex min-w-0 flex-1 flex-col">
          <TabsList className="w-full shrink-0">
            <TabsTrigger value="code">
              <CodeXml aria-hidden />
              Code
            </TabsTrigger>
            <TabsTrigger value="setup">
              <Settings aria-hidden />
              Setup
            </TabsTrigger>
          </TabsList>
          <TabsContent value="code" className="flex min-h-0 flex-1 flex-col gap-3">
            {!(showsOutput && isMaximized) && <SnippetEditor snippet={snippet} />}
            {showsOutput && <CodeOutput isMaximized={isMaximized} onMaximize={setMaximized} />}
            <SnippetStatus {...subject} snippet={snippet} />
          </TabsContent>
          <TabsContent
            value="setup"
            className="min-h-0 flex-1 overflow-y-auto rounded-md border border-line p-4"
          >
            <h3 className="font-medium">{label} Setup</h3>
            <pre className="mt-3 select-text whitespace-pre-wrap rounded-md bg-canvas p-4 font-mono text-xs leading-5">
              {sdkSetupGuide(language)}
            </pre>
          </TabsContent>
        </Tabs>
      </ToolDialogBody>
      <ToolDialogFooter>
        <Button variant="outline" disabled={isRunning} onClick={reset}>
          Reset
        </Button>
        <Button variant="outline" onClick={onClose}>
          Close
        </Button>
        <Button
          disabled={snippet.isGenerating}
          loading={isRunning}
          loadingText="Executing…"
          onClick={execute}
        >
          <CodeXml aria-hidden />
          Execute
        </Button>
      </ToolDialogFooter>
    </>
  );
}
