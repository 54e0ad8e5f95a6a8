// Migration 2: the full-text index over the catalogue, kept in step by triggers.

// The index knows a product by its rowid, which VACUUM may renumber: whoever compacts a database
// has to rebuild the index afterwards. The rebuild at the end takes in the products of an older
// database; without it their next change would fail as "malformed".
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
