/*
 * Lists the formats of the export in a fixed order. Each entry pairs the function that writes the
 * text with the CodeMirror language that can parse it, so adding a format takes one more entry
 * here.
 */
import { typescriptLanguage } from '@codemirror/lang-javascript';
import { pythonLanguage } from '@codemirror/lang-python';
import { type Language, StreamLanguage } from '@codemirror/language';
import { yaml } from '@codemirror/legacy-modes/mode/yaml';
import { hclLanguage } from 'codemirror-lang-hcl';
import type { IacBucketConfig } from './bucketConfig.ts';
import { generateCdkPython, generateCdkTypeScript } from './cdk/generateCdk.ts';
import { generateCloudFormation, generateSam } from './cloudformation/generateCloudFormation.ts';
import { generateTerraform } from './terraform/generateTerraform.ts';

interface ExportFormat {
  id: string;
  label: string;
  language: Language;
  /**
   * Returns the whole text at once, without waiting for anything, and needs no more than the
   * config.
   */
  generate: (config: IacBucketConfig) => string;
}

/**
 * The YAML mode is a line-by-line tokenizer of the older kind, which StreamLanguage wraps as a
 * Language. CloudFormation and SAM share the one instance.
 */
const yamlLanguage = StreamLanguage.define(yaml);

/** What a bucket's set-up can be written as. */
export const iacExportFormats: readonly ExportFormat[] = [
  {
    id: 'cdk-ts',
    label: 'CDK (TS)',
    language: typescriptLanguage,
    generate: generateCdkTypeScript,
  },
  {
    id: 'cdk-py',
    label: 'CDK (Python)',
    language: pythonLanguage,
    generate: generateCdkPython,
  },
  { id: 'cloudformation', label: 'CloudFormation', language: yamlLanguage, generate: generateCloudFormation },
  { id: 'sam', label: 'SAM', language: yamlLanguage, generate: generateSam },
  { id: 'terraform', label: 'Terraform', language: hclLanguage, generate: generateTerraform },
];
