import type { ResumeDocument } from '@/web/model/resume/document'
import portrait from './portrait.jpg?inline'
import { resumeOf } from './resume-builder'

const website = (url: string, label = '', inlineLink = false) => ({ url, label, inlineLink })

function withPhoto(document: ResumeDocument): void {
  Object.assign(document.picture, {
    url: portrait,
    size: 72,
    aspectRatio: 0.75,
    borderRadius: 4,
  })
}

/** Every section filled, as a graduate in China would. */
export const chineseResume = (): ResumeDocument =>
  resumeOf({
    basics: {
      name: '陈晓岚',
      headline: '前端开发工程师 · 2026 届硕士',
      email: 'chen.xiaolan@example.edu.cn',
      phone: '138 0013 8000',
      location: '浙江省杭州市西湖区余杭塘路 866 号紫金港校区',
      website: { url: 'https://xiaolan.example.dev/portfolio', label: '个人作品集' },
      customFields: [
        { id: 'wechat', icon: 'wechat-logo', text: 'chenxiaolan_dev', link: '' },
        { id: 'github', icon: 'github-logo', text: 'xiaolan', link: 'https://github.com/xiaolan' },
      ],
    },
    summary:
      '<p>浙江大学计算机科学与技术硕士在读，两段大厂前端实习经历，主导过日活 <strong>300 万</strong> 的营销活动页面性能优化。熟悉 TypeScript 与 Vue 生态，关注可访问性与工程质量，期望在杭州或上海从事前端开发工作。</p>',
    sections: {
      profiles: [
        {
          network: '掘金',
          username: '岚舟前端笔记',
          icon: 'article',
          website: website('https://juejin.cn/user/1'),
        },
        {
          network: 'GitHub',
          username: 'xiaolan',
          icon: 'github-logo',
          website: website('https://github.com/xiaolan'),
        },
      ],
      experience: [
        {
          company: '蓝湖科技有限公司',
          position: '前端开发实习生',
          location: '杭州',
          period: '2025-03 - 2025-09',
          website: website('https://lanhu.example.com', '', true),
          description:
            '<ul><li><p>负责营销活动搭建平台的组件库，抽象出 24 个通用组件，活动上线周期由 5 天缩短到 <strong>1.5 天</strong>；</p></li><li><p>首屏渲染时间从 3.2 秒降至 1.1 秒，跳出率下降 18%；</p></li><li><p>推动单元测试覆盖率由 12% 提升至 76%，并编写团队的 <em>代码评审指南</em>。</p></li></ul>',
        },
        {
          company: '星河网络',
          position: '',
          location: '上海',
          period: '2023-07 - 2024-02',
          description: '',
          roles: [
            {
              id: 'role-1',
              position: '前端开发实习生',
              period: '2023-10 - 2024-02',
              description: '<p>独立完成客服工作台的会话列表改版，支持 2 万条会话流畅滚动。</p>',
            },
            {
              id: 'role-2',
              position: '测试开发实习生',
              period: '2023-07 - 2023-09',
              description: '<p>搭建端到端自动化测试，覆盖 40 条核心链路。</p>',
            },
          ],
        },
      ],
      education: [
        {
          school: '浙江大学',
          area: '计算机科学与技术',
          degree: '硕士',
          grade: 'GPA 3.9/4.0',
          location: '杭州',
          period: '2023-09 - 2026-06',
          description: '<p>研究方向：人机交互与可视分析；专业排名前 5%。</p>',
        },
        {
          school: '华中科技大学',
          area: '软件工程',
          degree: '本科',
          grade: '',
          location: '武汉',
          period: '2019-09 - 2023-06',
          description: '',
        },
      ],
      projects: [
        {
          name: '简历可视化编辑器',
          period: '2024-05 - 2024-12',
          website: website(
            'https://github.com/xiaolan/resume-studio',
            'github.com/xiaolan/resume-studio',
          ),
          description:
            '<ol><li>设计文档模型与撤销重做机制，支持多人协作；</li><li>使用 WebAssembly 排版引擎，导出 PDF 用时 80 毫秒；</li><li>开源后获得 1.2k 星标。</li></ol>',
        },
      ],
      skills: [
        {
          name: '前端框架',
          icon: 'code',
          proficiency: '熟练',
          level: 4,
          keywords: ['Vue 3', 'React', 'Svelte'],
        },
        {
          name: '编程语言',
          icon: 'terminal',
          proficiency: '精通',
          level: 5,
          keywords: ['TypeScript', 'Python', 'Go'],
        },
        {
          name: '工程化',
          icon: 'gear',
          proficiency: '',
          level: 2.5,
          keywords: ['Vite', 'CI/CD', 'Docker'],
        },
      ],
      languages: [
        { language: '普通话', fluency: '母语', level: 5 },
        { language: '英语', fluency: 'CET-6 612 分', level: 4 },
      ],
      interests: [
        { name: '摄影', icon: 'camera', keywords: ['风光', '街拍'] },
        { name: '长跑', icon: 'person-simple-run', keywords: ['半程马拉松 1:48'] },
      ],
      awards: [
        {
          title: '中国大学生计算机设计大赛国家一等奖',
          awarder: '教育部高等学校计算机类专业教学指导委员会',
          date: '2024-08',
          description: '',
        },
        { title: '国家奖学金', awarder: '教育部', date: '2024-11', description: '' },
      ],
      certifications: [
        {
          title: '软件设计师（中级）',
          issuer: '人力资源和社会保障部',
          date: '2023-05',
          description: '',
        },
      ],
      publications: [
        {
          title: '面向时序数据的渐进式可视分析方法',
          publisher: '计算机辅助设计与图形学学报',
          date: '2025-01',
          website: website('https://doi.example.org/10.1/abc'),
          description: '<p>第一作者。</p>',
        },
      ],
      volunteer: [
        {
          organization: '西湖区图书馆',
          location: '杭州',
          period: '2024-03 - 2024-06',
          description: '<p>为老年读者讲授智能手机课程，共 12 期。</p>',
        },
      ],
      references: [
        {
          name: '李明远',
          position: '浙江大学计算机学院副教授',
          phone: '0571 8795 0000',
          website: website('https://example.edu.cn/limingyuan', '', true),
          description: '<p>“善于把复杂的问题讲清楚、做扎实。”</p>',
        },
      ],
    },
    change: (document) => {
      withPhoto(document)
      document.metadata.page.locale = 'zh-CN'
      document.metadata.design.colors.primary = 'rgba(37, 99, 235, 1)'
    },
  })

/** Every section filled, with long words and addresses. */
export const englishResume = (): ResumeDocument =>
  resumeOf({
    basics: {
      name: 'Alexandra Montgomery-Fitzgerald',
      headline: 'Data Analyst and Machine Learning Engineer',
      email: 'alexandra.montgomery-fitzgerald@postgraduate.university-of-example.edu',
      phone: '+44 20 7946 0958',
      location: '221B Upper Baker Street, Marylebone, London NW1 6XE, United Kingdom',
      website: { url: 'https://alexandra-montgomery.example.com/portfolio/2026', label: '' },
      customFields: [
        { id: 'orcid', icon: 'identification-card', text: 'ORCID 0000-0002-1825-0097', link: '' },
      ],
    },
    summary:
      '<p>Analyst with three years of experience in <strong>forecasting</strong> and causal inference. Built models that plan the stock of 140 shops, and explains them to people who do not care about models.</p><p>Looking for a team that measures what it ships.</p>',
    sections: {
      profiles: [
        {
          network: 'LinkedIn',
          username: 'amontgomery',
          icon: 'linkedin-logo',
          website: website('https://linkedin.com/in/amontgomery'),
        },
      ],
      experience: [
        {
          company: 'Northwind Retail Analytics International Ltd.',
          position: 'Data Analyst',
          location: 'London',
          period: 'Sep 2023 - Present',
          website: website('https://northwind.example.com', 'northwind.example.com'),
          description:
            '<ul><li>Forecasts demand for 12,000 articles; waste fell by 9%.</li><li>Moved nightly reports to a warehouse that answers in seconds.</li><li>Mentors two interns and reviews their experiments.</li></ul>',
        },
        {
          company: 'Greenfield Energy',
          position: 'Research Intern',
          location: '',
          period: 'Jun 2022 - Aug 2022',
          description:
            '<p>Measured how tariffs shift household consumption, with a paper accepted at a workshop.</p>',
        },
      ],
      education: [
        {
          school: 'University of Edinburgh',
          area: 'Statistics and Data Science',
          degree: 'MSc',
          grade: 'Distinction',
          location: 'Edinburgh',
          period: '2021 - 2022',
          description: '',
        },
        {
          school: 'University of Manchester',
          area: 'Mathematics',
          degree: 'BSc',
          grade: '',
          location: '',
          period: '2018 - 2021',
          description: '',
        },
      ],
      projects: [
        {
          name: 'Open Bus Atlas',
          period: 'Jan 2024',
          website: website('https://bus-atlas.example.org', '', true),
          description: '<p>Shows where buses are late, and why, for every stop of the country.</p>',
        },
      ],
      skills: [
        {
          name: 'Python',
          icon: 'code',
          proficiency: 'Advanced',
          level: 5,
          keywords: ['pandas', 'PyTorch', 'FastAPI'],
        },
        {
          name: 'SQL',
          icon: 'database',
          proficiency: 'Advanced',
          level: 4,
          keywords: ['PostgreSQL', 'BigQuery'],
        },
        {
          name: 'Visualisation',
          icon: 'chart-bar',
          proficiency: '',
          level: 3,
          keywords: ['D3', 'Tableau'],
        },
      ],
      languages: [
        { language: 'English', fluency: 'Native', level: 5 },
        { language: 'Mandarin', fluency: 'HSK 4', level: 2.5 },
      ],
      interests: [{ name: 'Climbing', icon: 'mountains', keywords: ['bouldering', 'trad'] }],
      awards: [
        {
          title: 'Royal Statistical Society Student Prize',
          awarder: 'Royal Statistical Society',
          date: 'Jul 2022',
          description: '',
        },
      ],
      certifications: [
        {
          title: 'Professional Data Engineer',
          issuer: 'Cloud Institute',
          date: 'Mar 2024',
          description: '',
        },
      ],
      publications: [
        {
          title: 'Tariffs and the Evening Peak',
          publisher: 'Workshop on Energy Data',
          date: 'Nov 2022',
          description: '',
        },
      ],
      volunteer: [
        {
          organization: 'Code Club',
          location: 'Hackney',
          period: '2023 - Present',
          description: '<p>Teaches ten-year-olds to make games.</p>',
        },
      ],
      references: [
        {
          name: 'Dr Samuel Okafor',
          position: 'Head of Analytics, Northwind',
          phone: '+44 20 7946 0111',
          description: '',
        },
      ],
    },
    change: withPhoto,
  })

export const arabicResume = (): ResumeDocument =>
  resumeOf({
    basics: {
      name: 'ليلى عبد الرحمن',
      headline: 'مهندسة برمجيات',
      email: 'layla.abdulrahman@example.com',
      phone: '+966 50 123 4567',
      location: 'الرياض، المملكة العربية السعودية',
      website: { url: 'https://layla.example.com', label: '' },
      customFields: [],
    },
    summary:
      '<p>مهندسة برمجيات بخبرة ثلاث سنوات في تطوير تطبيقات الويب، شاركت في بناء منصة تعليمية يستخدمها <strong>مليون طالب</strong>.</p>',
    sections: {
      experience: [
        {
          company: 'شركة الأفق للتقنية',
          position: 'مطورة واجهات أمامية',
          location: 'الرياض',
          period: '2023-03 - 2025-09',
          description:
            '<ul><li>طورت مكتبة مكونات تستخدمها خمسة فرق.</li><li>خفضت زمن تحميل الصفحات إلى النصف.</li></ul>',
        },
      ],
      education: [
        {
          school: 'جامعة الملك سعود',
          area: 'علوم الحاسب',
          degree: 'بكالوريوس',
          grade: '4.8 من 5',
          location: 'الرياض',
          period: '2018 - 2022',
          description: '',
        },
      ],
      projects: [
        {
          name: 'قاموس مفتوح',
          period: '2024-01',
          description: '<p>- بحث سريع<br>- يعمل دون اتصال</p>',
        },
      ],
      skills: [
        {
          name: 'تطوير الويب',
          icon: 'code',
          proficiency: 'متقدم',
          level: 4,
          keywords: ['TypeScript', 'Vue'],
        },
        {
          name: 'قواعد البيانات',
          icon: 'database',
          proficiency: '',
          level: 3,
          keywords: ['PostgreSQL'],
        },
      ],
      languages: [
        { language: 'العربية', fluency: 'اللغة الأم', level: 5 },
        { language: 'الإنجليزية', fluency: 'بطلاقة', level: 4 },
      ],
      awards: [
        {
          title: 'جائزة أفضل مشروع تخرج',
          awarder: 'جامعة الملك سعود',
          date: '2022-06',
          description: '',
        },
      ],
    },
    change: (document) => {
      withPhoto(document)
      document.metadata.page.locale = 'ar-SA'
      document.metadata.design.colors.primary = 'rgba(13, 110, 92, 1)'
    },
  })

/** A name, an address and one school. */
export const sparseResume = (): ResumeDocument =>
  resumeOf({
    basics: { name: '王一', email: 'wangyi@example.com' },
    sections: { education: [{ school: '北京大学', period: '2022-09 - 2026-06' }] },
    change: (document) => {
      document.metadata.page.locale = 'zh-CN'
    },
  })
