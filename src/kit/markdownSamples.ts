/**
 * Two markdown strings for trying out whatever renders markdown. The first is well formed and
 * mixes Chinese, English and Japanese with headings, nested lists, a table, code and citation
 * links. Backticks are escaped in both, since a bare one would end the template literal.
 */
export const minutes = `# 第三季度产品会议纪要

本次会议确认了**第三季度的产品路线图**，市场团队将在八月底之前完成用户调研，并把结果同步给研发与设计两个小组。[01:02](#agent-cite-c1)[2](#agent-cite-c2) 详见[官网](https://example.com/?a=1&b=2)。

## 一、主要结论

- 发布日期定在 **9 月 12 日**，灰度比例从 5% 开始。
- 价格方案保留两档：
  - 个人版：每月 18 元
  - 团队版：每人每月 45 元，支持 \`SSO\` 登录
- ~~取消离线模式~~ 离线模式保留到第四季度。

1. 王芳负责整理用户访谈
2. 林悦准备发布会讲稿，内容需要在八月二十五日之前交给市场部审核，审核通过后再翻译成英文和日文

| 负责人 | 任务 | 截止日期 | 状态 |
|---|---|---|---|
| 王芳 | 整理用户访谈，输出报告 | 8 月 20 日 | 进行中 |
| 陈伟 | 更新接口文档 | 8 月 22 日 | 未开始 |

> 王芳：如果调研结果和预期差别很大，我们需要重新讨论价格。

---

### Follow-up in English

The team keeps *two* price plans and reviews them after the first month. Marketing will finish the user research before the end of August [3](#agent-cite-c3).

\`\`\`ts
const rollout = { start: '2026-09-12', steps: [5, 25, 50, 100], unit: 'percent' }
await publish(rollout)
\`\`\`

#### 日本語のまとめ

第三四半期のロードマップを確認し、**マーケティングチーム**は八月末までにユーザー調査を完了します。価格プランは二種類のままとし、初月の結果を見て見直します。

- 公開日は九月十二日
- 資料は田中さんが用意する
`

/**
 * Bold, link and code fence stay open here, and the table rows have too few or too many cells. The
 * repeated word gives 136 letters without a break. The open fence has to come last, because it
 * turns all that follows into code.
 */
export const oddities = `A **bold text without an end, [a link](http://example.com

[not opened](javascript:alert%281%29) <img src=x onerror=alert(1)> &amp; 👩‍💻🇯🇵

مرحبا بالعالم، هذا نص من اليمين إلى اليسار.

- 1
  - 2
    - 3
      - 4
        - 5
          - 6
            - 7
              - 8
                - 9
                  - 10 levels deep

| a | b |
|---|---|
| short |
| one | two | three |

${'Donaudampfschifffahrtsgesellschaft'.repeat(4)}

\`\`\`
code without an end`
