import type { CatalogColumn } from '@corvane/bridge/cost/glue.ts';

interface SchemaDrift {
  /** Columns of the objects that the catalog does not know. */
  added: string[];
  /** Columns of the catalog that the objects do not have. */
  missing: string[];
  changed: { name: string; catalogType: string; sampledType: string }[];
}

/** How the columns of the catalog differ from those that the objects have. Case does not count. */
export function compareSchemas(
  catalog: readonly CatalogColumn[],
  sampled: readonly CatalogColumn[],
): SchemaDrift {
  const known = typesByName(catalog);
  const found = typesByName(sampled);
  return {
    added: [...found.keys()].filter((name) => !known.has(name)),
    missing: [...known.keys()].filter((name) => !found.has(name)),
    changed: [...found].flatMap(([name, sampledType]) => {
      const catalogType = known.get(name);
      return catalogType && catalogType !== sampledType ? { name, catalogType, sampledType } : [];
    }),
  };
}

function typesByName(columns: readonly CatalogColumn[]): Map<string, string> {
  return new Map(
    columns.flatMap(({ name, type }) =>
      name ? [[name.toLowerCase(), (type || 'string').toLowerCase()] as const] : [],
    ),
  );
}
