/*
 * Offers the generated handler and the infrastructure template as separate text files. Both
 * buttons go through the same save hook, each with the file name that the generator chose.
 */
import { Download } from 'lucide-react';
import { Button } from '../../ui/index.ts';
import type { GeneratedLambdaCode } from '../generateLambdaCode.ts';
import { useTextFileSave } from '../steps/useTextFileSave.ts';

/**
 * The handler code is passed separately from the generated result, so the caller decides which
 * code is saved, and whether any is.
 */
interface Props {
  generated: GeneratedLambdaCode;
  /** Nothing where a whole package would be deployed. */
  handlerCode: string | undefined;
}

/** Hands out the files with which the function can be deployed without Corvane. */
export function TemplateDownloads({ generated, handlerCode }: Props) {
  // Names and template come from one generated result and so belong together. An empty handler
  // code would still get its button, because only undefined hides it.
  const { handlerFilename, iacFilename, iacTemplate } = generated;
  const save = useTextFileSave();
  return (
    <section className="grid gap-3 rounded-md border border-line p-4">
      <h3 className="font-medium text-sm">Or Download Templates</h3>
      <div className="flex flex-wrap gap-2">
        {handlerCode !== undefined && (
          <Button variant="outline" size="sm" onClick={() => save(handlerFilename, handlerCode)}>
            <Download aria-hidden />
            Handler Code
          </Button>
        )}
        <Button variant="outline" size="sm" onClick={() => save(iacFilename, iacTemplate)}>
          <Download aria-hidden />
          IaC Template
        </Button>
      </div>
      <p className="text-muted text-xs">Download files to deploy manually using AWS CLI, CDK, or SAM.</p>
    </section>
  );
}
