import { createStore, useStore } from 'zustand';
import { useProviderCapabilities } from '../../connections/index.ts';
import { Section } from '../../ui/index.ts';
import { AnnotationList } from './AnnotationList.tsx';
import { useObjectAnnotations } from './useAnnotations.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  /** As S3 tells it, with its quotes; none until it is known. */
  objectETag: string | undefined;
}

/** Whether the user wants to see them, whatever object he looks at. */
const sectionStore = createStore<{ isOpen: boolean }>()(() => ({ isOpen: false }));

/** The texts that S3 keeps beside an object. Other servers have none. Mount it anew for each object. */
export function InspectorAnnotations(props: Props) {
  const { isCompatible } = useProviderCapabilities();
  return isCompatible ? null : <ObjectAnnotations {...props} />;
}

function ObjectAnnotations({ bucketName, objectKey, objectETag }: Props) {
  const { isOpen } = useStore(sectionStore);
  const list = useObjectAnnotations({ bucketName, key: objectKey }, isOpen);
  return (
    <Section
      title="Annotations"
      count={list.isPending || list.isLoadingError ? undefined : list.data.annotations.length}
      isOpen={isOpen}
      onOpenChange={(isOpen) => sectionStore.setState({ isOpen })}
    >
      <AnnotationList {...{ bucketName, objectKey, objectETag, list }} />
    </Section>
  );
}
