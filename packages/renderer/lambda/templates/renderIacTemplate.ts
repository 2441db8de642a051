import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { toYaml } from '../../text/templateYaml.ts';
import { generatePipelineCdk } from './cdkStack.ts';
import { buildLambdaStackTemplate, type TemplateConfig } from './stackTemplate.ts';

/** A function with its trigger in one of `IAC_FORMATS`. Throws for another format, and for actions that no role may have. */
export function renderIacTemplate(format: string, config: TemplateConfig): string {
  switch (format) {
    case 'cdk-typescript':
      return generatePipelineCdk(config, isPythonRuntime(config.runtime));
    case 'sam-yaml':
      return toYaml(buildLambdaStackTemplate(config, true));
    case 'cloudformation-yaml':
      return toYaml(buildLambdaStackTemplate(config, false));
    case 'cloudformation-json':
      return JSON.stringify(buildLambdaStackTemplate(config, false), null, 2);
    default:
      throw new Error(`Unknown IaC format: ${format}`);
  }
}
