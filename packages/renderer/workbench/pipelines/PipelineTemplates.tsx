import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Copy } from 'lucide-react';
import { Suspense, useState } from 'react';
import {
  Button,
  LazyCodeEditor,
  RadioGroup,
  RadioGroupOption,
  Skeleton,
  useCopyText,
} from '../../ui/index.ts';
import { tellUnbuilt, useTranslation } from '../../window/index.ts';
import { buildPipelineTemplate } from './buildPipelineTemplate.ts';
import { handlerLanguage } from './handlerCode.ts';
import { type PipelineId, pipelineTemplates } from './pipelineTemplates.ts';

interface Props {
  bucketName: string;
  region: string;
}

/** The templates to choose from, and what the chosen one is for this bucket. */
export function PipelineTemplates({ bucketName, region }: Props) {
  const { t } = useTranslation();
  const [id, setId] = useState<PipelineId>('thumbnail');
  const pipeline = buildPipelineTemplate(id, bucketName, region);
  const rules = pipeline.filterRules.map(({ Name, Value }) => `${Name}=${Value}`);
  return (
    <div className="grid gap-4">
      <RadioGroup
        aria-label="Template"
        value={id}
        onValueChange={(next) => setId(next as PipelineId)}
        className="@3xl:grid-cols-3"
      >
        {pipelineTemplates.map((template) => (
          <RadioGroupOption
            key={template.id}
            card
            value={template.id}
            title={template.name}
            description={template.description}
          />
        ))}
      </RadioGroup>
      <div className="flex flex-wrap items-start justify-between gap-x-6 gap-y-3">
        <dl className="grid select-text grid-cols-[auto_1fr] gap-x-2 gap-y-1 [&_dd]:font-mono [&_dd]:text-code [&_dt]:text-muted">
          <dt>Trigger:</dt>
          <dd>{[pipeline.event, ...(rules.length > 0 ? rules : ['all keys'])].join(' · ')}</dd>
          <dt>IAM:</dt>
          <dd>{pipeline.iamActions.join(', ')}</dd>
          <dt>Function:</dt>
          <dd className="wrap-anywhere">
            {visibleName(pipeline.functionName)} · {pipeline.runtime} · {region}
          </dd>
        </dl>
        <Button variant="outline" onClick={() => tellUnbuilt('developer-tool', 'lambda')}>
          Open configured Lambda Builder
          <span className="font-normal text-2xs text-muted">{t('unbuilt.notHereYet')}</span>
        </Button>
      </div>
      <div className="grid @4xl:grid-cols-2 gap-4">
        <Code
          name="handler"
          file={`function/${handlerLanguage(pipeline.runtime).fileName}`}
          text={pipeline.handlerCode}
        />
        <Code name="SAM" file="template.yaml" text={pipeline.samTemplate} />
      </div>
    </div>
  );
}

/** A file of the pipeline, to be copied into a project of the user's own. */
function Code({ name, file, text }: { name: string; file: string; text: string }) {
  const copyText = useCopyText();
  const copy = () =>
    copyText(text, {
      copied: { title: 'Copied', message: `Save it as ${file}.` },
      failed: { message: 'Select the text and copy it yourself.' },
    });
  return (
    <div className="grid min-w-0 grid-rows-[auto_1fr] overflow-hidden rounded-lg border border-line">
      <div className="flex items-center justify-between gap-2 border-line border-b py-1.5 pr-1.5 pl-3">
        <span className="truncate font-mono text-code text-muted">{file}</span>
        <Button variant="outline" size="sm" onClick={copy}>
          <Copy aria-hidden />
          Copy {name}
        </Button>
      </div>
      <Suspense fallback={<Skeleton className="h-96" />}>
        <LazyCodeEditor aria-label={file} readOnly value={text} className="h-96 bg-surface pl-1.5" />
      </Suspense>
    </div>
  );
}
