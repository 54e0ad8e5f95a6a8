// The register's search field, for names and barcodes.
import type { RefObject } from 'react';
import { Icon, IconButton } from '../../../ui';

export interface SearchBoxProps {
  ref: RefObject<HTMLInputElement | null>;
  value: string;
  onChange: (value: string) => void;
  onEnter: () => void;
  /** Called on ArrowDown, to move the focus to the results. */
  onDown?: () => void;
  placeholder?: string;
}

export function SearchBox(props: SearchBoxProps) {
  const { ref, value, onChange, onEnter, onDown } = props;
  const { placeholder = 'Search or scan a barcode…' } = props;
  return (
    // A tight field gives the key hint's room to the placeholder.
    <div className="@container relative flex min-w-0 flex-1 items-center">
      <Icon name="search" size={18} className="pointer-events-none absolute left-4 text-muted" />
      <input
        ref={ref}
        type="text"
        aria-label={placeholder}
        placeholder={placeholder}
        value={value}
        autoComplete="off"
        spellCheck={false}
        enterKeyHint="search"
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          if (event.nativeEvent.isComposing || event.ctrlKey) return;
          if (event.key === 'Enter') onEnter();
          if (event.key === 'ArrowDown' && onDown) {
            event.preventDefault();
            onDown();
          }
        }}
        className="control h-12 w-full low:h-11 rounded-card border border-line bg-surface pr-12 pl-11.5 text-base text-ellipsis text-ink shadow-card placeholder:text-muted @max-[26rem]:placeholder:text-sm @max-[26rem]:placeholder-shown:pr-2"
      />
      {value ? (
        <IconButton
          icon="x"
          size="sm"
          variant="plain"
          label="Clear search"
          className="absolute! right-2.5"
          onClick={() => {
            onChange('');
            ref.current?.focus();
          }}
        />
      ) : (
        <kbd className="pointer-events-none absolute right-3.5 rounded-md border border-line bg-raised px-2 py-0.5 font-sans text-xs text-muted max-lg:hidden @max-[26rem]:hidden">
          /
        </kbd>
      )}
    </div>
  );
}
