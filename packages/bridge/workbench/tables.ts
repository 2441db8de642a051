import { request } from '../declare.ts';

/** S3 Tables, and tables over the objects of a prefix. */
export const tableRequests = {
  zavuTablesListBuckets: request('zavu:tables:listBuckets', 'reads'),
  zavuTablesListNamespaces: request('zavu:tables:listNamespaces', 'reads'),
  zavuTablesListTables: request('zavu:tables:listTables', 'reads'),
  zavuTablesGetHealth: request('zavu:tables:getHealth', 'reads'),
  zavuTablesUpdateMaintenance: request('zavu:tables:updateMaintenance', 'checked'),
  zavuTablesUpdateBucketMaintenance: request('zavu:tables:updateBucketMaintenance', 'checked'),
  zavuLakehouseInferPrefix: request('zavu:lakehouse:inferPrefix', 'reads'),
  zavuLakehouseCatalogHygiene: request('zavu:lakehouse:catalogHygiene', 'reads'),
};
