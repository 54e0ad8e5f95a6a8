// A product's place on the shelves.

export const MAX_SHELF_PART_LENGTH = 12;

export interface ShelfPlace {
  shelfRack?: string | null;
  shelfRow?: string | null;
  shelfCol?: string | null;
}

/** Short form of a product's shelf location: "A · R2 · C5". */
export function shelfCode(place: ShelfPlace): string {
  return joinPlace(place, '', 'R', 'C');
}

/** Long form of a product's shelf location: "Rack A · Row 2 · Column 5". */
export function shelfLabel(place: ShelfPlace): string {
  return joinPlace(place, 'Rack ', 'Row ', 'Column ');
}

function joinPlace(place: ShelfPlace, rack: string, row: string, column: string): string {
  return [
    place.shelfRack && rack + place.shelfRack,
    place.shelfRow && row + place.shelfRow,
    place.shelfCol && column + place.shelfCol,
  ]
    .filter(Boolean)
    .join(' · ');
}
