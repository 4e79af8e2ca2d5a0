const PAGE = { width: 595, height: 397 };

/** UTF-16 in hexadecimal, which the font's encoding takes. */
const textOf = (text: string) => `<${Buffer.from(text, 'utf16le').swap16().toString('hex')}>`;

function drawing([title = '', ...lines]: readonly string[]): string {
  const write = (text: string, size: number, y: number) =>
    `BT /F ${size} Tf 56 ${y} Td ${textOf(text)} Tj ET`;
  return [
    '0.6 0.1 0.1 RG 0.6 0.1 0.1 rg 36 30 523 337 re S 36 312 m 559 312 l S',
    write(title, 22, 330),
    '0 g',
    ...lines.map((line, at) => write(line, 13, 280 - at * 28)),
  ].join('\n');
}

// One of the Chinese fonts that every reader stands in for, so that none has to be embedded.
const FONT = `<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UTF16-H /DescendantFonts [
<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /W [1 95 600] /FontDescriptor 4 0 R
/CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >> >> ] >>`;
const FONT_FACTS = `<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880]
/ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>`;

/** A real PDF. Each page is its title and up to nine lines; `catalogue` adds entries to the document's root. */
export function pdfOf(pages: readonly (readonly string[])[], catalogue = ''): Buffer {
  const numberOfPage = (at: number) => 5 + 2 * at;
  const kids = pages.map((_, at) => `${numberOfPage(at)} 0 R`).join(' ');
  const objects = [
    `<< /Type /Catalog /Pages 2 0 R ${catalogue} >>`,
    `<< /Type /Pages /Kids [${kids}] /Count ${pages.length} >>`,
    FONT,
    FONT_FACTS,
    ...pages.map(drawing).flatMap((content, at) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PAGE.width} ${PAGE.height}]
/Resources << /Font << /F 3 0 R >> >> /Contents ${numberOfPage(at) + 1} 0 R >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    ]),
  ];
  let text = '%PDF-1.4\n';
  let places = '0000000000 65535 f \n';
  for (const [at, object] of objects.entries()) {
    places += `${String(text.length).padStart(10, '0')} 00000 n \n`;
    text += `${at + 1} 0 obj\n${object}\nendobj\n`;
  }
  const size = objects.length + 1;
  const end = `xref\n0 ${size}\n${places}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${text.length}\n%%EOF\n`;
  return Buffer.from(text + end, 'latin1');
}
