/*
 * Lets the user choose a preset and shows what it becomes for this bucket: its trigger, its
 * permissions, its function and two files to copy. The chosen id is the state from which
 * buildPipelineTemplate derives all of that at each render. The same pipeline, turned into a form
 * by handlerTemplateOf, opens the Lambda builder, so the builder starts with the code that is
 * shown here.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { type HandlerTemplate, LambdaBuilderGuard } from '../../lambda/index.ts';
import { Button, RadioGroup, RadioGroupOption } from '../../ui/index.ts';
import { buildPipelineTemplate, type Pipeline } from './buildPipelineTemplate.ts';
import { handlerLanguage } from './handlerCode.ts';
import { PipelineFile } from './PipelineFile.tsx';
import { type PipelineId, pipelineTemplates } from './pipelineTemplates.ts';

interface Props {
  bucketName: string;
  region: string;
}

/** The templates to choose from, and what the chosen one is for this bucket. */
export function PipelineTemplates({ bucketName, region }: Props) {
  const [id, setId] = useState<PipelineId>('thumbnail');
  // The builder is mounted just while this is true. Closing it calls the setter with false, which
  // takes it away, and the next opening mounts a new one with the template chosen by then.
  const [isBuilding, setBuilding] = useState(false);
  // This throws on a blank bucket name or region, so the component must not be rendered before the
  // region is known.
  const pipeline = buildPipelineTemplate(id, bucketName, region);
  // The thumbnail preset gives "prefix=uploads/" and "suffix=.jpg". A preset with neither would
  // leave the list empty, and "all keys" is shown instead.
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
        <Button variant="outline" onClick={() => setBuilding(true)}>
          Open configured Lambda Builder
        </Button>
      </div>
      {isBuilding && (
        <LambdaBuilderGuard
          open
          onOpenChange={setBuilding}
          bucketName={bucketName}
          template={handlerTemplateOf(pipeline)}
        />
      )}
      <div className="grid @4xl:grid-cols-2 gap-4">
        <PipelineFile
          name="handler"
          file={`function/${handlerLanguage(pipeline.runtime).fileName}`}
          text={pipeline.handlerCode}
        />
        <PipelineFile name="SAM" file="template.yaml" text={pipeline.samTemplate} />
      </div>
    </div>
  );
}

/** The same in the builder, where the user can go on with it. */
function handlerTemplateOf(pipeline: Pipeline): HandlerTemplate {
  const { iamActions } = pipeline;
  // Decides the access level below. The thumbnail and virus-scan presets put objects and get
  // "read-write". The csv-table preset reads objects and writes through s3tables actions, which
  // are not in this list, so it gets "auto".
  const writes = iamActions.some((action) => ['s3:PutObject', 's3:DeleteObject'].includes(action));
  // Parts that a preset may lack become empty text: csv-table has no prefix and no output prefix.
  return {
    code: pipeline.handlerCode,
    form: {
      functionName: pipeline.functionName,
      runtime: pipeline.runtime,
      eventTypes: [pipeline.event],
      prefix: pipeline.prefix ?? '',
      suffix: pipeline.suffix ?? '',
      description: pipeline.description,
      iacFormat: 'sam-yaml',
      accessLevel: writes ? 'read-write' : 'auto',
      outputPrefix: pipeline.outputPrefix ?? '',
      extraActions: iamActions.join(', '),
    },
  };
}
