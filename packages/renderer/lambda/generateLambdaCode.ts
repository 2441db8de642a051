import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { categoryOfEvent } from '@corvane/bridge/lambda/s3Events.ts';
import { defaultHandlerDependencies } from './handlers/handlerDependencies.ts';
import { findHandlerTemplate } from './handlers/handlerTemplates.ts';
import type { LambdaCodeConfig } from './lambdaCodeConfig.ts';
import { iacFileNameFor } from './templates/iacFormats.ts';
import { renderIacTemplate } from './templates/renderIacTemplate.ts';
import { setupInstructionsFor } from './templates/setupInstructions.ts';

/** All that a user can take away of a function. */
export interface GeneratedLambdaCode {
  /** As the template has it, whatever the user has made of it. */
  handlerCode: string;
  handlerFilename: string;
  iacTemplate: string;
  iacFilename: string;
  setupInstructions: string;
  /** The packages that the handler imports. */
  dependencies: string[];
}

/** Writes the handler for the first chosen event, and what deploys it. Throws where one of them cannot be written. */
export function generateLambdaCode(
  config: LambdaCodeConfig,
  runtime: string,
  format: string,
): GeneratedLambdaCode {
  const category = categoryOfEvent(config.eventTypes?.[0] ?? 's3:ObjectCreated:*');
  const template = findHandlerTemplate(runtime, category);
  if (!template) {
    throw new Error(`No handler template found for runtime ${runtime} and category ${category}`);
  }
  const handlerCode = template.template(config);
  const exported = { ...config, runtime, code: config.code ?? handlerCode };
  return {
    handlerCode,
    handlerFilename: isPythonRuntime(runtime) ? 'handler.py' : 'index.ts',
    iacTemplate: renderIacTemplate(format, exported),
    iacFilename: iacFileNameFor(format),
    setupInstructions: setupInstructionsFor(format, exported),
    dependencies: defaultHandlerDependencies(runtime, config.enablePowertools),
  };
}
