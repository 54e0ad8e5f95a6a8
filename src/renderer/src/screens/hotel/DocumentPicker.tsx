// Collects documents from the webcam, the file chooser or a drop, and shows them as tiles.
import type { GuestDocumentInput, GuestDocumentKind, PickedDocument } from '@shared/routes/stay';
import { DOCUMENT_KIND_NAMES } from '@shared/stay';
import { type DragEvent, useRef, useState } from 'react';
import { api } from '../../lib/api';
import { toastFailure, useAddition } from '../../state';
import { Button, cx, Icon, Segmented, Select, Spinner } from '../../ui';
import { CameraCapture } from './CameraCapture';
import { DocumentTile, DocumentViewer, type Tile } from './DocumentTile';
import { readDropped } from './document-files';

const KIND_OPTIONS = (['id_proof', 'photo'] as const).map((value) => ({
  value,
  label: DOCUMENT_KIND_NAMES[value],
}));

const WEBCAM = {
  id_proof: { title: 'Photograph the ID proof', name: 'ID (webcam)' },
  photo: { title: 'Photograph the guest', name: 'Webcam photo' },
};

interface DocumentPickerProps {
  tiles: Tile[];
  /** With several names, the user can say whose document it is. */
  guestNames: string[];
  busy?: boolean;
  /** Never called with an empty list. */
  onAdd: (documents: GuestDocumentInput[]) => void;
  /** Without it, the tiles have no remove button. */
  onRemove?: (key: string) => void;
}

export function DocumentPicker(props: DocumentPickerProps) {
  const { tiles, guestNames, busy = false, onAdd, onRemove } = props;
  const [kind, setKind] = useState<GuestDocumentKind>('id_proof');
  const [guestName, setGuestName] = useState('');
  const [isCameraOpen, setCameraOpen] = useState(false);
  const [isDropTarget, setDropTarget] = useState(false);
  const [viewed, setViewed] = useState<Tile | null>(null);

  function add(files: PickedDocument[]) {
    if (files.length > 0)
      onAdd(files.map((file) => ({ ...file, kind, guestName: guestName || null })));
  }

  const reads = useRef<Promise<unknown>>(undefined);
  function addOnceRead(files: Promise<PickedDocument[]>) {
    const read = files.then(add, (error) => toastFailure(error, 'Could not read that file.'));
    reads.current = Promise.all([reads.current, read]);
  }
  // A check-in waits for them, or it would leave out a large file that was just chosen.
  useAddition({ text: 'Documents', add: () => Promise.resolve(reads.current).then(() => true) });

  function onDragOver(event: DragEvent) {
    event.preventDefault();
    setDropTarget(true);
  }

  function onDrop(event: DragEvent) {
    event.preventDefault();
    setDropTarget(false);
    addOnceRead(readDropped([...event.dataTransfer.files]));
  }

  return (
    <div className="flex flex-1 flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Segmented
          size="sm"
          aria-label="Kind of document"
          options={KIND_OPTIONS}
          value={kind}
          onChange={setKind}
        />
        {guestNames.length > 1 && (
          <Select
            aria-label="Which guest?"
            options={['', ...guestNames].map((name) => ({
              value: name,
              label: name || 'Which guest?',
            }))}
            value={guestName}
            onChange={({ target }) => setGuestName(target.value)}
          />
        )}
        <div className="flex gap-2">
          <Button size="sm" icon="camera" disabled={busy} onClick={() => setCameraOpen(true)}>
            Webcam
          </Button>
          <Button
            size="sm"
            icon="folder"
            disabled={busy}
            onClick={() => addOnceRead(api.stay.pickDocuments())}
          >
            From this PC
          </Button>
        </div>
      </div>
      <section
        aria-label="Guest documents"
        onDragOver={onDragOver}
        onDragLeave={() => setDropTarget(false)}
        onDrop={onDrop}
        className={cx(
          'grid min-h-20 flex-1 rounded-field border border-dashed p-2 transition-colors',
          isDropTarget ? 'border-brand bg-brand-soft' : 'border-muted/40 bg-surface',
        )}
      >
        {tiles.length > 0 ? (
          <ul className="grid grid-cols-[repeat(auto-fill,minmax(112px,1fr))] content-start gap-2">
            {tiles.map((tile) => (
              <DocumentTile
                key={tile.key}
                tile={tile}
                onOpen={() => setViewed(tile)}
                onRemove={onRemove && (() => onRemove(tile.key))}
              />
            ))}
          </ul>
        ) : busy ? (
          <Spinner size={22} className="place-self-center text-muted" />
        ) : (
          <p className="flex max-w-sm items-center gap-3 place-self-center px-2 text-xs leading-snug text-muted">
            <Icon name="idcard" size={26} />
            No documents yet. Take a picture with the webcam, choose files, or drop photos and PDFs
            here.
          </p>
        )}
      </section>
      <CameraCapture
        open={isCameraOpen}
        title={WEBCAM[kind].title}
        onClose={() => setCameraOpen(false)}
        onCapture={(data) => add([{ name: WEBCAM[kind].name, data }])}
      />
      <DocumentViewer tile={viewed} onClose={() => setViewed(null)} />
    </div>
  );
}
