import type { PipelinePreset } from './pipelineTemplates.ts';

/** How a function in one of Lambda's languages is stored, and what it begins with. */
interface HandlerLanguage {
  /** The name that the file must have for the handler to be found. */
  fileName: string;
  /** What Lambda calls, as in "index.handler". */
  handler: string;
  write: (preset: PipelinePreset) => string;
}

const python: HandlerLanguage = {
  fileName: 'handler.py',
  handler: 'handler.lambda_handler',
  write: (preset) => `import json
import urllib.parse

OUTPUT_PREFIX = ${outputPrefix(preset)}


def lambda_handler(event, context):
    processed = 0
    for record in event.get("Records", []):
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        # never reprocess our own output
        if OUTPUT_PREFIX and key.startswith(OUTPUT_PREFIX):
            continue
        print(json.dumps({"pipeline": "${preset.id}", "bucket": bucket, "key": key}))
        # ${whatToDo(preset)}
        processed += 1
    return {"processed": processed}
`,
};

const node: HandlerLanguage = {
  // With ".js" it would be read as a script, which cannot export.
  fileName: 'index.mjs',
  handler: 'index.handler',
  write: (preset) => `const OUTPUT_PREFIX = ${outputPrefix(preset)};

export const handler = async (event) => {
  let processed = 0;
  for (const record of event.Records ?? []) {
    const bucket = record.s3.bucket.name;
    const key = decodeURIComponent(record.s3.object.key.replaceAll("+", " "));
    // never reprocess our own output
    if (OUTPUT_PREFIX && key.startsWith(OUTPUT_PREFIX)) continue;
    console.log(JSON.stringify({ pipeline: "${preset.id}", bucket, key }));
    // ${whatToDo(preset)}
    processed += 1;
  }
  return { processed };
};
`,
};

export function handlerLanguage(runtime: string): HandlerLanguage {
  return runtime.startsWith('python') ? python : node;
}

const outputPrefix = (preset: PipelinePreset) => JSON.stringify(preset.outputPrefix ?? '');

const whatToDo = ({ description }: PipelinePreset) =>
  `Implement ${description.replace(/\.$/, '').toLowerCase()} here.`;
