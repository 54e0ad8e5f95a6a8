// Migration 2: the full-text index of products, maintained by triggers.

// The index refers to products by rowid, which VACUUM may renumber: rebuild it after any VACUUM.
// The final rebuild indexes existing products; without it, updating one fails as "malformed".
export const productSearch = `
CREATE VIRTUAL TABLE products_fts USING fts5(
  name, sku, barcode, description,
  content='products', content_rowid='rowid'
);

CREATE TRIGGER products_ai AFTER INSERT ON products BEGIN
  INSERT INTO products_fts(rowid, name, sku, barcode, description)
  VALUES (NEW.rowid, NEW.name, NEW.sku, coalesce(NEW.barcode, ''), coalesce(NEW.description, ''));
END;

CREATE TRIGGER products_ad AFTER DELETE ON products BEGIN
  INSERT INTO products_fts(products_fts, rowid, name, sku, barcode, description)
  VALUES ('delete', OLD.rowid, OLD.name, OLD.sku, coalesce(OLD.barcode, ''),
    coalesce(OLD.description, ''));
END;

CREATE TRIGGER products_au AFTER UPDATE ON products BEGIN
  INSERT INTO products_fts(products_fts, rowid, name, sku, barcode, description)
  VALUES ('delete', OLD.rowid, OLD.name, OLD.sku, coalesce(OLD.barcode, ''),
    coalesce(OLD.description, ''));
  INSERT INTO products_fts(rowid, name, sku, barcode, description)
  VALUES (NEW.rowid, NEW.name, NEW.sku, coalesce(NEW.barcode, ''), coalesce(NEW.description, ''));
END;

INSERT INTO products_fts(products_fts) VALUES ('rebuild');
`;
