/*
 * Lists the use cases offered to the user, with the texts that describe them, and the choice that
 * stands in when none is made. The labels in visibility.ts are built from this list, while the
 * store falls back to the default for an empty selection.
 */
import type { UseCaseId } from '../catalog/catalogEntry.ts';

export interface UseCaseOption {
  /**
   * Compared with area names to find a title; an area without an option, such as core, is labelled
   * Essentials.
   */
  id: UseCaseId;
  /**
   * Joined with commas in the list's order, whatever order the user chose in.
   */
  title: string;
  description: string;
  /** What it brings into the window. */
  includes: string;
}

/** What the user can say to use S3 for. */
export const useCaseOptions: readonly UseCaseOption[] = [
  {
    id: 'files',
    title: 'Files & sharing',
    description: 'Browse, upload, download, preview and share files.',
    includes: 'Share links, Drop Zones, transfers, Folder Sync, virtual drive',
  },
  {
    id: 'websites',
    title: 'Websites & CDN',
    description: 'Host static sites and deliver content through CloudFront.',
    includes: 'CloudFront, static publishing, website URLs',
  },
  {
    id: 'data',
    title: 'Data & analytics',
    description: 'Query and catalog data stored in S3.',
    includes: 'Athena, Glue, S3 Tables, inventory, Storage Lens, S3 Select',
  },
  {
    id: 'ai',
    title: 'AI & vectors',
    description: 'Build retrieval and RAG sources on S3.',
    includes: 'S3 Vectors, Bedrock Knowledge Bases',
  },
  {
    id: 'automation',
    title: 'Automation',
    description: 'React to S3 events and script your buckets.',
    includes: 'Event pipelines, Lambda, code generation, IaC export, AWS CLI',
  },
  {
    id: 'security',
    title: 'Security & admin',
    description: 'Protect, audit, recover and configure buckets.',
    includes: 'Security scanner, policies, audit, Time Travel, bucket settings, Operate',
  },
];

/** What someone uses S3 for who did not say. */
export const defaultUseCases: readonly UseCaseId[] = ['files'];
