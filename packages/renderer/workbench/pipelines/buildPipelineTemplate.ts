/*
 * Turns a preset and a bucket into a pipeline: it works out the function's name and the filter
 * rules first, since the SAM template needs both, and has the handler written in the language of
 * the preset's runtime.
 */
import { handlerLanguage } from './handlerCode.ts';
import { type PipelineId, type PipelinePreset, pipelineTemplates } from './pipelineTemplates.ts';
import { type FilterRule, samTemplate } from './samTemplate.ts';

/** A preset made ready for one bucket. */
export interface Pipeline extends PipelinePreset {
  region: string;
  functionName: string;
  handlerCode: string;
  filterRules: FilterRule[];
  samTemplate: string;
}

/** Writes a function for the bucket's new objects, and what deploys it. */
export function buildPipelineTemplate(id: PipelineId, bucketName: string, region: string): Pipeline {
  const preset = pipelineTemplates.find((each) => each.id === id);
  if (!preset) throw new Error('Unknown pipeline template');
  if (!bucketName.trim() || !region.trim()) throw new Error('Bucket and region are required');

  // Characters other than letters, digits and hyphens become hyphens, and the cut comes before the
  // id is added, so the id stays whole: "my.data" gives "my-data-csv-table".
  const functionName = `${bucketName.replace(/[^a-zA-Z0-9-]/g, '-').slice(0, 42)}-${id}`;
  const filterRules: FilterRule[] = [];
  if (preset.prefix) filterRules.push({ Name: 'prefix', Value: preset.prefix });
  if (preset.suffix) filterRules.push({ Name: 'suffix', Value: preset.suffix });
  return {
    ...preset,
    region,
    functionName,
    filterRules,
    handlerCode: handlerLanguage(preset.runtime).write(preset),
    samTemplate: samTemplate({ preset, bucketName, region, functionName, filterRules }),
  };
}
