// One guest document: its thumbnail, and the viewer that shows it whole.
import type { GuestDocumentKind } from '@shared/routes/stay';
import { DOCUMENT_KIND_NAMES } from '@shared/stay';
import { api } from '../../lib/api';
import { useAction, useLastValue } from '../../state';
import { Button, EmptyState, Icon, IconButton, Modal } from '../../ui';

/**
 * Both document lists map their records to this shape, so the tile and the viewer need not know
 * whether a document is pending or stored. A pending one carries its contents as a data URL in
 * `src` and has no `storedId`; a stored one has a media URL and its id.
 */
export interface Tile {
  /**
   * Identifies the tile in its list. Both lists remove a document by this value, and for a stored
   * document it equals `storedId`.
   */
  key: string;
  /** Absent while the document is pending. */
  storedId?: string;
  kind: GuestDocumentKind;
  label: string;
  guestName?: string | null;
  src: string;
  isPdf: boolean;
}

/**
 * Opening and removing are sibling buttons, so a click on the bin does not also open the document.
 * Without `onRemove` there is no bin at all. With a mouse it stays hidden until the tile is
 * hovered or the bin has the focus; where a touch pointer exists it stays visible, because there
 * is no hover to reveal it. An empty guest name falls back to the label, as null does.
 */
export function DocumentTile(props: { tile: Tile; onOpen: () => void; onRemove?: () => void }) {
  const { tile, onOpen, onRemove } = props;
  return (
    <li className="group relative min-w-0 rounded-field border border-line bg-surface">
      <button
        type="button"
        title={`Open ${tile.label}`}
        onClick={onOpen}
        className="control grid aspect-4/3 w-full place-items-center overflow-hidden rounded-t-field bg-raised text-muted"
      >
        {tile.isPdf ? (
          <Icon name="file" size={30} />
        ) : (
          <img src={tile.src} alt="" draggable={false} className="aspect-4/3 w-full object-cover" />
        )}
      </button>
      <p className="px-2 py-1.5 text-2xs leading-tight">
        <b className="block">{DOCUMENT_KIND_NAMES[tile.kind]}</b>
        <span className="block truncate text-muted">{tile.guestName || tile.label}</span>
      </p>
      {onRemove && (
        <span className="absolute top-1 right-1 group-hover:opacity-100! focus-within:opacity-100! not-any-pointer-coarse:opacity-0">
          <IconButton icon="trash" size="sm" label="Remove" onClick={onRemove} />
        </span>
      )}
    </li>
  );
}

export function DocumentViewer(props: { tile: Tile | null; onClose: () => void }) {
  // While the modal closes, `props.tile` is already null, so the last tile keeps its contents
  // filled. `open` below therefore reads the prop and not this value.
  const tile = useLastValue(props.tile);
  const open = useAction(api.stay.openDocument);
  if (!tile) return null;
  // A constant of its own, so that the check for a stored document still holds for the type inside
  // the click handler. A pending PDF has no id to open, and gets the explanation instead of the
  // button.
  const { storedId } = tile;
  return (
    <Modal
      open={props.tile !== null}
      onClose={props.onClose}
      size={tile.isPdf ? 'sm' : 'lg'}
      icon="idcard"
      title={<span className="wrap-anywhere">{tile.label}</span>}
    >
      {tile.isPdf ? (
        <EmptyState
          icon="file"
          title="PDF document"
          detail={!storedId && 'It opens once the guest is checked in and the document is saved.'}
          action={
            storedId && (
              <Button
                variant="primary"
                icon="openOutside"
                loading={open.busy}
                onClick={() => open.run(storedId)}
              >
                Open in the PDF viewer
              </Button>
            )
          }
        />
      ) : (
        <img
          src={tile.src}
          alt={tile.label}
          className="mx-auto max-h-[70vh] rounded-field object-contain"
        />
      )}
    </Modal>
  );
}
