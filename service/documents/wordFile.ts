import { columnShares, type Block } from './block.ts'
import { xmlText } from './xmlText.ts'
import { zipFile } from './zipFile.ts'

export const wordType = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'

const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const words = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"'
const packages = 'http://schemas.openxmlformats.org/package/2006'
const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'

/** A document for Word and its like, on A4. */
export function wordFile(blocks: Block[]) {
  const page =
    '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>' +
    '<w:pgMar w:top="1300" w:right="1300" w:bottom="1300" w:left="1300" w:header="700" w:footer="700" w:gutter="0"/></w:sectPr>'
  return zipFile({
    '[Content_Types].xml': `${head}<Types xmlns="${packages}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Override PartName="/word/document.xml" ContentType="${wordType}.main+xml"/><Override PartName="/word/styles.xml" ContentType="${wordType.replace('.document', '.styles')}+xml"/></Types>`,
    '_rels/.rels': `${head}<Relationships xmlns="${packages}/relationships"><Relationship Id="rId1" Type="${relations}/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/_rels/document.xml.rels': `${head}<Relationships xmlns="${packages}/relationships"><Relationship Id="rId1" Type="${relations}/styles" Target="styles.xml"/></Relationships>`,
    'word/styles.xml': styles,
    'word/document.xml': `${head}<w:document ${words}><w:body>${blocks.map(xmlOf).join('')}${page}</w:body></w:document>`,
  })
}

const styleOf = {
  title: 'Title',
  heading: 'Heading1',
  subheading: 'Heading2',
  text: 'Normal',
  point: 'ListBullet',
}

function xmlOf(block: Block) {
  if (block.kind !== 'table') return paragraph(styleOf[block.kind], block.text)
  const widths = columnShares(block).map((share) => Math.round(share * 9300))
  const rows = block.rows.map((row, index) => {
    const cells = row.map((text, column) => {
      const isName = block.isPlain ? column === 0 : index === 0
      const shade = isName ? '<w:shd w:val="clear" w:color="auto" w:fill="F2F4F8"/>' : ''
      return `<w:tc><w:tcPr><w:tcW w:w="${widths[column]}" w:type="dxa"/>${shade}</w:tcPr>${paragraph('Cell', text, isName)}</w:tc>`
    })
    return `<w:tr>${cells.join('')}</w:tr>`
  })
  return `<w:tbl><w:tblPr><w:tblStyle w:val="Grid"/><w:tblW w:w="9300" w:type="dxa"/></w:tblPr><w:tblGrid>${widths.map((width) => `<w:gridCol w:w="${width}"/>`).join('')}</w:tblGrid>${rows.join('')}</w:tbl>${paragraph('Cell', '')}`
}

function paragraph(style: string, text: string, isBold = false) {
  const runs = text.split('\n').map((line) => `<w:t xml:space="preserve">${xmlText(line)}</w:t>`)
  const weight = isBold ? '<w:rPr><w:b/></w:rPr>' : ''
  const dot = style === 'ListBullet' ? '<w:t xml:space="preserve">• </w:t>' : ''
  return `<w:p><w:pPr><w:pStyle w:val="${style}"/></w:pPr><w:r>${weight}${dot}${runs.join('<w:br/>')}</w:r></w:p>`
}

const styles = `${head}<w:styles ${words}>
<w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:ascii="Arial" w:hAnsi="Arial" w:cs="Arial"/><w:color w:val="1F2329"/><w:sz w:val="22"/></w:rPr></w:rPrDefault><w:pPrDefault><w:pPr><w:spacing w:after="120" w:line="324" w:lineRule="auto"/></w:pPr></w:pPrDefault></w:docDefaults>
<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>
${styleNamed('Title', 'Title', '<w:spacing w:after="280"/><w:jc w:val="center"/>', '<w:b/><w:sz w:val="36"/>')}
${styleNamed('Heading1', 'heading 1', '<w:keepNext/><w:spacing w:before="320" w:after="120"/><w:outlineLvl w:val="0"/>', '<w:b/><w:color w:val="2F5BD7"/><w:sz w:val="27"/>')}
${styleNamed('Heading2', 'heading 2', '<w:keepNext/><w:spacing w:before="180" w:after="60"/><w:outlineLvl w:val="1"/>', '<w:b/><w:sz w:val="23"/>')}
${styleNamed('ListBullet', 'List Bullet', '<w:spacing w:after="60"/><w:ind w:left="360" w:hanging="200"/>', '')}
${styleNamed('Cell', 'Cell', '<w:spacing w:before="60" w:after="60" w:line="276" w:lineRule="auto"/>', '<w:sz w:val="21"/>')}
<w:style w:type="table" w:styleId="Grid"><w:name w:val="Table Grid"/><w:tblPr><w:tblBorders>${['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map((side) => `<w:${side} w:val="single" w:sz="4" w:space="0" w:color="C9CDD4"/>`).join('')}</w:tblBorders></w:tblPr></w:style>
</w:styles>`

function styleNamed(id: string, name: string, paragraphs: string, letters: string) {
  return `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/><w:basedOn w:val="Normal"/><w:pPr>${paragraphs}</w:pPr><w:rPr>${letters}</w:rPr></w:style>`
}
