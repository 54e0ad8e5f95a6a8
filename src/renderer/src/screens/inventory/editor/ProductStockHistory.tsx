// A product's latest stock moves in the branch.
import type { StockHistoryRow } from '@shared/routes/stock';
import { api } from '../../../lib/api';
import { dateTime } from '../../../lib/format';
import { useLoad } from '../../../state';
import { cx, Panel } from '../../../ui';
import { ScrollList } from '../ScrollList';
import { deltaClass, signed, stockReasonLabel } from '../stock-display';

const MAX_ROWS = 50;

const authorOf = ({ user_name, reason }: StockHistoryRow): string =>
  user_name ?? (reason === 'import' ? 'Pelluvo console upload' : 'Another till or the system');

export function ProductStockHistory({ productId, unit }: { productId: string; unit: string }) {
  const { data: moves = [] } = useLoad(() => api.stock.history(productId), [productId]);
  if (moves.length === 0) return null;
  return (
    <Panel title="Stock updates">
      <ScrollList label="Stock updates" className="max-h-72">
        {moves.slice(0, MAX_ROWS).map((move) => (
          <li key={move.id} className="flex items-center justify-between gap-4 px-3.5 py-2.5">
            <div className="min-w-0">
              <p className="truncate font-semibold">
                {stockReasonLabel(move.reason)}
                {move.ref && <span className="font-normal text-muted"> · {move.ref}</span>}
              </p>
              <p className="truncate text-xs text-muted">
                {dateTime(move.created_at)} · {authorOf(move)}
              </p>
            </div>
            <span className={cx('shrink-0 font-bold', deltaClass(move.delta))}>
              {signed(move.delta)} {unit}
            </span>
          </li>
        ))}
      </ScrollList>
    </Panel>
  );
}
