// The page that table.test.ts drives: a long table, a date range and a card that throws.
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Button, CardGrid, DataTable, DateRange } from '.';

const ROWS = Array.from({ length: 5000 }, (_, i) => i);

function Broken(): never {
  throw new TypeError('Broken card');
}

function Page() {
  const [last, setLast] = useState('');
  return (
    <CardGrid>
      <output>{last}</output>
      <Broken />
      <DateRange from="2026-02-10" to="2026-02-20" onChange={(...days) => setLast(days.join())} />
      <DataTable
        label="Rows"
        rows={ROWS}
        rowKey={(row) => row}
        onRowClick={(row) => setLast(`opened ${row}`)}
        columns={[
          { header: 'Name', cell: (row) => `Row ${row}` },
          {
            header: 'Actions',
            cell: (row) => <Button onClick={() => setLast(`edited ${row}`)}>Edit {row}</Button>,
          },
        ]}
      />
    </CardGrid>
  );
}

createRoot(document.getElementById('root') as HTMLElement).render(<Page />);
