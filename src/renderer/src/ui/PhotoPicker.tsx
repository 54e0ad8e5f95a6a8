// A frame for one picture: click it to choose a file, or drop one on it.

import { IMAGE_MAX_BYTES, IMAGE_UPLOAD_MAX_BYTES } from '@shared/pictures';
import { messageOf } from '@shared/values';
import { type DragEvent, type RefObject, useRef, useState } from 'react';
import { readAsDataUrl } from '../lib/platform';
import { Button, Spinner } from './Button';
import { cx } from './cx';
import { useUiHost } from './host';
import { Icon } from './Icon';
import { compressedNote, dataUrlBytes } from './picture-size';

/**
 * The 200 KB is plain text and not derived from IMAGE_MAX_BYTES, so changing that constant leaves
 * this sentence as it was.
 */
const HINT =
  'Click to browse, or drag a picture onto the frame. PNG or JPG. Pictures over 200 KB are compressed automatically.';

export interface PhotoPickerProps {
  /** The stored picture's path. */
  value: string | null;
  /** Called with null after "Remove". */
  onChange: (path: string | null) => void;
  /** Holds a chosen picture while it is stored. A form awaits it before it saves. */
  pending?: RefObject<Promise<string> | null>;
  /** The start of the stored file's name. */
  prefix: string;
  shape?: 'circle' | 'square';
  size?: number;
  label?: string;
  hint?: string;
  disabled?: boolean;
  /** Shows only the frame, without buttons and hint. */
  compact?: boolean;
}

/**
 * Keeps no copy of a chosen picture. The frame and the Choose/Replace button both start `browse`,
 * a drop starts `drop`, and the new picture appears once the parent hands the stored path back as
 * `value`.
 */
export function PhotoPicker(props: PhotoPickerProps) {
  const { value, onChange, shape = 'circle', size = 96, label, hint = HINT } = props;
  const { disabled = false, compact } = props;
  const host = useUiHost();
  const { storing, browse, drop } = usePictureStore(props);
  const [dragging, setDragging] = useState(false);
  const url = host.mediaUrl(value);
  // `drag(true)` serves drag-over, `drag(false)` serves leaving and dropping. Cancelling the
  // default on drag-over is what makes the frame a drop target, and cancelling it on drop keeps
  // the browser from handling the file itself. A disabled frame never gets the highlight.
  const drag = (over: boolean) => (event: DragEvent) => {
    event.preventDefault();
    setDragging(over && !disabled);
  };

  return (
    <div className="flex flex-col gap-2">
      {label && <span className="text-xs font-semibold text-muted">{label}</span>}
      <div className="flex items-center gap-4">
        <button
          type="button"
          aria-label={`${url ? 'Change' : 'Add'} photo${label ? `: ${label}` : ''}`}
          disabled={disabled}
          onClick={browse}
          onDragOver={drag(true)}
          onDragLeave={drag(false)}
          onDrop={(event) => {
            drag(false)(event);
            // Only the first file counts. Dragged text has no files, so this passes undefined,
            // which `drop` ignores.
            drop(event.dataTransfer.files[0]);
          }}
          style={{ width: size, height: size }}
          className={cx(
            'control relative grid shrink-0 place-items-center overflow-hidden border-2 border-dashed transition-[scale,border-color] duration-200 enabled:hover:scale-[1.02]',
            shape === 'circle' ? 'rounded-full' : 'rounded-tile',
            dragging
              ? 'border-brand bg-brand-soft text-brand-ink'
              : 'border-line bg-raised text-muted',
          )}
        >
          {storing ? (
            <Spinner size={size * 0.28} />
          ) : url ? (
            <img
              key={url}
              src={url}
              alt=""
              className="fade-in absolute inset-0 size-full object-cover"
            />
          ) : (
            <span className="flex flex-col items-center gap-1 text-2xs font-semibold">
              <Icon name="camera" size={size * 0.24} />
              Add photo
            </span>
          )}
          {url && !storing && !disabled && (
            <span className="absolute inset-x-0 bottom-0 bg-scrim py-0.5 text-center text-2xs font-semibold text-paper">
              Change
            </span>
          )}
        </button>
        {!compact && (
          <div className="min-w-0">
            <div className="flex gap-2">
              <Button size="sm" icon="image" disabled={disabled || storing} onClick={browse}>
                {url ? 'Replace' : 'Choose'}
              </Button>
              {url && (
                <Button
                  size="sm"
                  variant="plain"
                  disabled={disabled || storing}
                  onClick={() => onChange(null)}
                >
                  Remove
                </Button>
              )}
            </div>
            <p className="mt-2 max-w-xs text-xs leading-relaxed text-muted">{hint}</p>
          </div>
        )}
      </div>
    </div>
  );
}

/**
 * Both ways in end in `store`: `browse` brings a file path and `drop` a data URL. `browse` doesn't
 * look at `disabled`, because the buttons that call it carry the attribute; `drop` has to check it
 * itself.
 */
function usePictureStore({ onChange, pending, prefix, disabled }: PhotoPickerProps) {
  const { notify, pickImages, savePicture } = useUiHost();
  const [storing, setStoring] = useState(false);
  // A ref, because the second tap of a double tap can arrive before the next render.
  const isBrowsing = useRef(false);
  const own = useRef<Promise<string>>(null);
  // Holds the promise of the newest save. Its identity tells a finishing save whether it is still
  // the newest one, and a form that passed `pending` can await the same promise.
  const latest = pending ?? own;

  const tooLarge = () =>
    notify('warn', 'That picture is larger than 10 MB.', 'Choose a smaller picture.');

  async function store(data: string, originalName?: string) {
    // For a file path, the main process checks the size when it reads the file.
    const bytes = data.startsWith('data:') ? dataUrlBytes(data) : 0;
    // For a file path `bytes` is 0, so neither this check nor the notice about compression below
    // applies to it.
    if (bytes > IMAGE_UPLOAD_MAX_BYTES) return tooLarge();
    const picture = savePicture({ prefix, data, originalName });
    // Set before the first await, so a form that is submitted right after the choice already finds
    // the promise.
    latest.current = picture;
    setStoring(true);
    try {
      // Suppose picture A is still being stored when B is dropped: `latest` now holds B, so A's
      // path is discarded when it arrives, and only B's reaches `onChange`.
      const path = await picture;
      // Another one may have been dropped since.
      if (latest.current !== picture) return;
      onChange(path);
      if (bytes > IMAGE_MAX_BYTES) notify('info', 'Picture compressed.', compressedNote(bytes));
    } catch (error) {
      // `onChange` wasn't called for a save that failed, so the form keeps the picture it had.
      notify('error', 'That picture could not be saved.', messageOf(error));
    } finally {
      // An overtaken save must leave the ref and the spinner alone, since both now belong to the
      // newer one.
      if (latest.current === picture) {
        latest.current = null;
        setStoring(false);
      }
    }
  }

  return {
    storing,
    async browse() {
      // `isBrowsing` covers the time the file dialog is open, `storing` the time after it. `drop`
      // has neither check, which is how a second picture can overtake the first.
      if (isBrowsing.current || storing) return;
      isBrowsing.current = true;
      // The request client shows the error if the file dialog can't be opened.
      const [path] = await pickImages().catch(() => []);
      // Also reached when the dialog fails, because the catch above turns that into an empty list.
      // Otherwise the picker would stay blocked.
      isBrowsing.current = false;
      if (path) await store(path);
    },
    async drop(file: File | undefined) {
      if (disabled || !file) return;
      if (!file.type.startsWith('image/')) return notify('warn', 'That file is not an image.');
      // Checked before reading, so that a huge file isn't loaded into memory just to be refused.
      if (file.size > IMAGE_UPLOAD_MAX_BYTES) return tooLarge();
      const data = await readAsDataUrl(file).catch(() => null);
      if (data === null) notify('error', 'That image could not be read.');
      else await store(data, file.name);
    },
  };
}
