/*
 * Shows the generated handler for editing, its dependencies, the infrastructure template and the
 * setup text in four tabs. The generated texts and the user's edit arrive separately from the
 * parent, and the edit wins wherever the handler's code is needed. Edits, the chosen tab and form
 * changes all go back up through callbacks, so nothing of them is kept here. A deployed package,
 * when there is one, takes the editor's place in the handler tab.
 */
import type { RedeployPackage } from '@corvane/bridge/lambda/redeploy.ts';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { Copy, Download } from 'lucide-react';
import {
  askToConfirm,
  Badge,
  Button,
  ChoiceField,
  InlineNotice,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  useCopyText,
} from '../../ui/index.ts';
import { LambdaCodeEditor } from '../editor/LambdaCodeEditor.tsx';
import { SourceFile } from '../editor/SourceFile.tsx';
import type { FormProps } from '../form/formProps.ts';
import type { GeneratedLambdaCode } from '../generateLambdaCode.ts';
import { DependenciesPanel } from '../panels/DependenciesPanel.tsx';
import { DeployedPackage } from '../redeploy/DeployedPackage.tsx';
import { IAC_FORMATS, type IacFormatId } from '../templates/iacFormats.ts';
import { LambdaSectionErrorBoundary } from '../wizard/LambdaSectionErrorBoundary.tsx';
import { useTextFileSave } from './useTextFileSave.ts';

interface Props extends FormProps {
  generated: GeneratedLambdaCode;
  /** What the user has made of the handler, if anything. */
  editedCode: string | undefined;
  /**
   * Undefined means that there is no edit and the generated handler counts again. An empty string
   * is an edit like any other.
   */
  onEdit: (code: string | undefined) => void;
  /** Goes back to AWS as it is, in place of the handler. */
  deployedPackage: RedeployPackage | undefined;
  /** What of it is in sight. */
  tab: string;
  onTabChange: (tab: string) => void;
}

/**
 * The choice field takes an object from id to label, such as 'sam-yaml' to 'SAM', so the list is
 * turned into one. Object.fromEntries forgets the exact keys, hence the cast. It holds only while
 * the list has an entry for each IacFormatId, which the compiler does not check here.
 */
const formats = Object.fromEntries(IAC_FORMATS.map(({ id, label }) => [id, label])) as Record<
  IacFormatId,
  string
>;

/** The handler to edit, its packages, and what deploys it elsewhere. */
export function LambdaCodeStep({
  form,
  change,
  generated,
  editedCode,
  onEdit,
  deployedPackage,
  tab,
  onTabChange,
}: Props) {
  const { runtime, iacFormat, triggerMode } = form;
  const { handlerCode, handlerFilename, iacTemplate, iacFilename } = generated;
  // Only undefined falls back to the generated handler. With || in place of ??, a user who empties
  // the editor would see the generated text jump back in.
  const code = editedCode ?? handlerCode;
  // Undefined for a direct S3 trigger, which leaves out the sentence on the adapter under the
  // editor.
  const adapter = { s3: undefined, eventbridge: 'EventBridge', sqs: 'SQS' }[triggerMode];
  // The same choice in the words of the notice above the template. It too is undefined for a
  // direct S3 trigger, so that the notice appears only where the export differs from what a
  // deployment sets up.
  const delivery = { s3: undefined, eventbridge: 'EventBridge rule', sqs: 'SQS buffer' }[triggerMode];
  // Asks first, because the edit is dropped for good: onEdit(undefined) leaves no copy of it here.
  // If the user declines, nothing is called and the edit stays.
  const reset = async () => {
    const agreed = await askToConfirm({
      title: 'Replace your edits with the generated handler?',
      message: 'What you have changed in the handler is lost.',
      confirmLabel: 'Replace my edits',
    });
    if (agreed) onEdit(undefined);
  };
  // The tab for the template takes its name from the part of the format before the first hyphen:
  // 'cdk-typescript' gives CDK and 'cloudformation-json' gives CLOUDFORMATION. The editor has the
  // runtime as its key, so another runtime mounts a fresh editor, and as resetKey the same value
  // goes to the boundary around it. Text typed back to exactly the generated handler is reported
  // as undefined, which takes the Modified badge away again. The dependencies panel gets the
  // edited code, not just the generated one.
  return (
    <div className="grid gap-4">
      <ChoiceField
        label="Infrastructure Template"
        choices={formats}
        value={iacFormat}
        onChange={(next) => change({ iacFormat: next })}
      />
      <Tabs value={tab} onValueChange={onTabChange}>
        <TabsList className="w-full" aria-label="What to see">
          <TabsTrigger value="handler">Handler</TabsTrigger>
          <TabsTrigger value="dependencies">Dependencies</TabsTrigger>
          <TabsTrigger value="iac">{iacFormat.split('-', 1)[0]!.toUpperCase()}</TabsTrigger>
          <TabsTrigger value="setup">Setup</TabsTrigger>
        </TabsList>
        <TabsContent value="handler" className="grid gap-3">
          {deployedPackage ? (
            <DeployedPackage content={deployedPackage} runtime={runtime} />
          ) : (
            <>
              <div className="flex min-h-compact items-center gap-2 text-muted text-xs">
                {editedCode === undefined ? (
                  'Edit directly. Syntax errors are underlined as you type.'
                ) : (
                  <>
                    <Badge variant="warning">Modified</Badge>
                    <Button variant="ghost" size="sm" onClick={reset}>
                      Reset to generated
                    </Button>
                  </>
                )}
                <FileButtons name={handlerFilename} what="Handler" text={code} />
              </div>
              <LambdaSectionErrorBoundary section="The code editor" resetKey={runtime}>
                <LambdaCodeEditor
                  key={runtime}
                  runtime={runtime}
                  value={code}
                  onChange={(next) => onEdit(next === handlerCode ? undefined : next)}
                />
              </LambdaSectionErrorBoundary>
              <p className="flex items-center gap-2 text-muted text-xs">
                <Badge variant="outline">{handlerFilename}</Badge>
                {adapter &&
                  `Packaged as ${isPythonRuntime(runtime) ? 'app.py' : 'app.js'} behind the ${adapter} adapter.`}
              </p>
            </>
          )}
        </TabsContent>
        <TabsContent value="dependencies">
          <LambdaSectionErrorBoundary section="Dependencies" resetKey={runtime}>
            <DependenciesPanel form={form} change={change} code={code} />
          </LambdaSectionErrorBoundary>
        </TabsContent>
        <TabsContent value="iac" className="grid gap-3">
          {delivery && (
            <InlineNotice>
              The exported template uses a direct S3 trigger. The {delivery}, dependencies, and advanced
              settings are applied only when you deploy from Corvane.
            </InlineNotice>
          )}
          <div className="flex items-center gap-2">
            <Badge variant="outline">{iacFilename}</Badge>
            <FileButtons name={iacFilename} what="IaC" text={iacTemplate} />
          </div>
          <SourceFile path={iacFilename} content={iacTemplate} />
        </TabsContent>
        <TabsContent value="setup">
          <section
            aria-label="Set-up"
            // So that the keyboard can scroll it.
            // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
            tabIndex={0}
            className="max-h-95 overflow-y-auto rounded-md border border-line bg-canvas p-4"
          >
            <pre className="wrap-anywhere select-text whitespace-pre-wrap font-mono text-xs leading-5">
              {generated.setupInstructions}
            </pre>
          </section>
        </TabsContent>
      </Tabs>
    </div>
  );
}

/** Takes a text away: to the clipboard, or into a file. */
function FileButtons({ name, what, text }: { name: string; what: string; text: string }) {
  const copyText = useCopyText();
  const save = useTextFileSave();
  // The variable what is only for the message, as in "Handler code copied to clipboard". The file
  // name plays no part in copying; it is used for the download.
  const copy = () =>
    copyText(text, {
      copied: { title: 'Copied!', message: `${what} code copied to clipboard` },
      failed: { message: 'Could not copy. Select and copy the text manually.' },
    });
  return (
    <span className="ml-auto flex gap-2">
      <Button variant="outline" size="sm" onClick={copy}>
        <Copy aria-hidden />
        Copy
      </Button>
      <Button variant="outline" size="sm" onClick={() => save(name, text)}>
        <Download aria-hidden />
        Download
      </Button>
    </span>
  );
}
